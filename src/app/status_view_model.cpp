#include "app/status_view_model.h"

#include "base/text.h"
#include "comparison/sheet_browser_view_model.h"
#include "composer/work_from_item.h"
#include "gallery/gallery_model.h"
#include "store/lookups.h"
#include "ui/file_manager.h"

#include <algorithm>

StatusViewModel::StatusViewModel(Services &services, const GalleryModel &items, WorkFromItem &work, SheetBrowserViewModel &sheets)
    : m_services(services)
    , m_items(items)
    , m_work(work)
    , m_sheets(sheets)
{
    connect(&services.state, &WorkspaceState::modeChanged, this, &StatusViewModel::changed);
    connect(&services.state, &WorkspaceState::selectionChanged, this, &StatusViewModel::changed);
    connect(&items, &GalleryModel::shownChanged, this, &StatusViewModel::changed);
    connect(&services.store, &LibraryStore::workspaceChanged, this, &StatusViewModel::changed);
    connect(&services.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & LibraryTable::assets)
            Q_EMIT changed();
    });
    connect(&services.store, &LibraryStore::workChanged, this, &StatusViewModel::workChanged);
    connect(&services.store, &LibraryStore::importDetailChanged, this, &StatusViewModel::workChanged);
}

const Asset *StatusViewModel::shown() const
{
    const WorkspaceMode &mode = m_services.state.mode();
    return mode.kind == WorkspaceMode::asset ? m_services.store.tables().assets.record(mode.id) : nullptr;
}

QString StatusViewModel::fileName() const
{
    const Asset *asset = shown();
    return asset ? asset->filename() : QString();
}

bool StatusViewModel::isUsableAsReference() const
{
    const Asset *asset = shown();
    return asset && WorkFromItem::canUse(*asset);
}

QString StatusViewModel::count() const
{
    if (shown())
        return {};
    const auto &assets = m_services.store.tables().assets;
    const QSet<QUuid> &selection = m_services.state.selection();
    const auto selected = std::count_if(selection.begin(), selection.end(), [&](const QUuid &id) { return assets.record(id); });
    if (selected > 0)
        return u"%1 selected"_s.arg(selected);
    if (!m_services.state.mode().isGallery())
        return {};
    return counted(m_items.count(), u"item"_s);
}

bool StatusViewModel::isComparable() const
{
    return m_services.state.mode().isGallery() && !m_sheets.comparable().isEmpty();
}

void StatusViewModel::compare()
{
    m_sheets.openComparison();
}

QString StatusViewModel::work() const
{
    if (importing())
        return m_services.store.importDetail();
    const int jobs = m_services.store.activeJobs();
    return jobs > 0 ? u"%1 generating"_s.arg(jobs) : QString();
}

void StatusViewModel::useAsReference()
{
    if (const Asset *asset = shown())
        m_work.compose(asset->id, RelationshipType::referenceFor);
}

void StatusViewModel::revealFile()
{
    if (const Asset *asset = shown())
        showInFiles(url(m_services.store.requireLibrary(), *asset).toLocalFile());
}
