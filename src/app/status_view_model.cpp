#include "app/status_view_model.h"

#include "base/text.h"
#include "gallery/gallery_model.h"
#include "store/lookups.h"

StatusViewModel::StatusViewModel(const Shell &shell, const GalleryModel &items)
    : m_shell(shell)
    , m_items(items)
{
    connect(&shell.state, &WorkspaceState::modeChanged, this, &StatusViewModel::update);
    connect(&shell.state, &WorkspaceState::selectionChanged, this, &StatusViewModel::update);
    connect(&items, &GalleryModel::shownChanged, this, &StatusViewModel::changed);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &StatusViewModel::update);
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & LibraryTable::assets)
            update();
    });
    connect(&shell.store, &LibraryStore::workChanged, this, &StatusViewModel::workChanged);
    connect(&shell.store, &LibraryStore::workChanged, this, [this] {
        if (const bool exporting = m_shell.store.exporting(); std::exchange(m_exporting, exporting) != exporting)
            update(); // the buttons wait for its end
    });
    connect(&shell.store, &LibraryStore::importDetailChanged, this, &StatusViewModel::workChanged);
}

const Asset *StatusViewModel::shown() const
{
    const WorkspaceMode &mode = m_shell.state.mode();
    return mode.isAsset() ? m_shell.store.tables().assets.record(mode.id) : nullptr;
}

QString StatusViewModel::fileName() const
{
    const Asset *asset = shown();
    return asset ? asset->filename() : QString();
}

QString StatusViewModel::count() const
{
    if (shown())
        return {};
    if (m_selected > 0)
        return u"%1 selected"_s.arg(m_selected);
    if (!m_shell.state.mode().isGallery())
        return {};
    return counted(m_items.count(), u"item"_s);
}

QString StatusViewModel::work() const
{
    if (m_shell.store.importing())
        return m_shell.store.importDetail();
    if (m_shell.store.exporting())
        return u"Copying files"_s;
    const int jobs = m_shell.store.activeJobs();
    return jobs > 0 ? u"%1 generating"_s.arg(jobs) : QString();
}

void StatusViewModel::update()
{
    const ItemActions &actions = m_shell.itemActions;
    m_selected = 0;
    if (const Asset *asset = shown()) {
        m_actions.set(actions.buttons({*asset, {asset->id}, ActionPlace::itemStrip}));
    } else {
        // Their order matters only to what is pressed, and takes long to find when everything is selected.
        const Asset *one = nullptr;
        QList<QUuid> ids;
        for (const QUuid &id : m_shell.state.selection()) {
            if (const Asset *selected = m_shell.store.tables().assets.record(id)) {
                one = selected;
                ids.append(id);
            }
        }
        m_selected = ids.size();
        m_actions.set(one ? actions.buttons({*one, ids, ActionPlace::selectionStrip}) : QList<ActionButton>());
    }
    Q_EMIT changed();
}

QList<Choice> StatusViewModel::press(const ActionButton &button)
{
    if (const Asset *asset = shown())
        return m_shell.itemActions.press(button.id, {*asset, {asset->id}, button.place});
    const Rows<Asset> selected = assets(m_shell.store.tables(), m_shell.state.selection());
    QList<QUuid> ids;
    for (const Asset *asset : selected)
        ids.append(asset->id);
    return ids.isEmpty() ? QList<Choice>() : m_shell.itemActions.press(button.id, {*selected.first(), ids, button.place});
}
