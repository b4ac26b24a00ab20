/*
 * Puts into words what is shown, selected and being worked on. The texts are worked out from the
 * services at each call and not kept, so the constructor just passes the services' signals on as
 * changed() or workChanged(), after which a reader has to ask again.
 */
#include "app/status_view.h"

#include "base/text.h"
#include "store/lookups.h"
#include "ui/file_manager.h"

#include <algorithm>

StatusView::StatusView(Services &services)
    : m_services(services)
{
    connect(&services.state, &WorkspaceState::modeChanged, this, &StatusView::changed);
    connect(&services.state, &WorkspaceState::selectionChanged, this, &StatusView::changed);
    connect(&services.items, &GalleryModel::shownChanged, this, &StatusView::changed);
    connect(&services.store, &LibraryStore::workspaceChanged, this, &StatusView::changed);
    // File name and selection count depend on asset records, so changes to other tables alone are
    // not passed on.
    connect(&services.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & LibraryTable::assets)
            Q_EMIT changed();
    });
    connect(&services.store, &LibraryStore::workChanged, this, &StatusView::workChanged);
    connect(&services.store, &LibraryStore::importDetailChanged, this, &StatusView::workChanged);
}

// Null outside asset mode, and also when the mode's id has no record.
const Asset *StatusView::shown() const
{
    const WorkspaceMode &mode = m_services.state.mode();
    return mode.kind == WorkspaceMode::asset ? m_services.store.tables().assets.record(mode.id) : nullptr;
}

QString StatusView::fileName() const
{
    const Asset *asset = shown();
    return asset ? asset->filename() : QString();
}

QString StatusView::count() const
{
    if (shown())
        return {};
    const auto &assets = m_services.store.tables().assets;
    const QSet<QUuid> &selection = m_services.state.selection();
    // A selected id may have no record. Of three ids with one such, the text counts 2.
    const auto selected = std::count_if(selection.begin(), selection.end(), [&](const QUuid &id) { return assets.record(id); });
    if (selected > 0)
        return QStringLiteral("%1 selected").arg(selected);
    // A selection is counted in other modes too, but the number of items is given just for a
    // gallery.
    if (!m_services.state.mode().isGallery())
        return {};
    return counted(m_services.items.count(), QStringLiteral("item"));
}

QString StatusView::work() const
{
    // An import takes precedence: its detail hides the number of running jobs until it is over.
    if (importing())
        return m_services.store.importDetail();
    const int jobs = m_services.store.activeJobs();
    return jobs > 0 ? QStringLiteral("%1 generating").arg(jobs) : QString();
}

void StatusView::revealFile()
{
    if (const Asset *asset = shown())
        showInFiles(url(m_services.store.requireLibrary(), *asset).toLocalFile());
}
