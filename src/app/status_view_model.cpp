#include "app/status_view_model.h"

#include "base/text.h"
#include "gallery/gallery_model.h"
#include "store/lookups.h"

StatusViewModel::StatusViewModel(Services &services, const GalleryModel &items)
    : m_services(services)
    , m_items(items)
{
    connect(&services.state, &WorkspaceState::modeChanged, this, &StatusViewModel::update);
    connect(&services.state, &WorkspaceState::selectionChanged, this, &StatusViewModel::update);
    connect(&items, &GalleryModel::shownChanged, this, &StatusViewModel::changed);
    connect(&services.store, &LibraryStore::workspaceChanged, this, &StatusViewModel::update);
    connect(&services.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & LibraryTable::assets)
            update();
    });
    connect(&services.store, &LibraryStore::workChanged, this, &StatusViewModel::workChanged);
    connect(&services.store, &LibraryStore::importDetailChanged, this, &StatusViewModel::workChanged);
}

const Asset *StatusViewModel::shown() const
{
    const WorkspaceMode &mode = m_services.state.mode();
    return mode.isAsset() ? m_services.store.tables().assets.record(mode.id) : nullptr;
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
    if (!m_services.state.mode().isGallery())
        return {};
    return counted(m_items.count(), u"item"_s);
}

QString StatusViewModel::work() const
{
    if (importing())
        return m_services.store.importDetail();
    const int jobs = m_services.store.activeJobs();
    return jobs > 0 ? u"%1 generating"_s.arg(jobs) : QString();
}

void StatusViewModel::update()
{
    const ItemActions &actions = m_services.itemActions;
    m_selected = 0;
    if (const Asset *asset = shown()) {
        m_actions.set(actions.buttons({*asset, {asset->id}, ActionPlace::itemStrip}));
    } else {
        // Their order matters only to what is pressed, and takes long to find when everything is selected.
        const Asset *one = nullptr;
        QList<QUuid> ids;
        for (const QUuid &id : m_services.state.selection()) {
            if (const Asset *selected = m_services.store.tables().assets.record(id)) {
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
        return m_services.itemActions.press(button.id, {*asset, {asset->id}, button.place});
    const Rows<Asset> selected = assets(m_services.store.tables(), m_services.state.selection());
    QList<QUuid> ids;
    for (const Asset *asset : selected)
        ids.append(asset->id);
    return ids.isEmpty() ? QList<Choice>() : m_services.itemActions.press(button.id, {*selected.first(), ids, button.place});
}
