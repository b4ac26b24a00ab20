/*
 * Turns clicks, keys, drags and drops on the gallery into calls on the shared services, and tells
 * the view what to show around the items. The selection lives in the workspace state, while this
 * class remembers the last clicked and last inspected items, the notice and the drag flag. Signals
 * from the state and the store come back through updateNotice() and follow(), which compare with
 * the remembered value and stay silent if nothing differs. Previewing, renaming and trashing are
 * only asked for, by signals.
 */
#include "app/gallery_view.h"

#include "base/text.h"
#include "store/lookups.h"
#include "ui/file_drag.h"

#include <QLocale>

#include <algorithm>

static const auto tileSizeKey = QStringLiteral("gridSize");

GalleryView::GalleryView(Services &services)
    : m_services(services)
    , m_selection(services.selection)
{
    connect(&services.items, &GalleryModel::shownChanged, this, &GalleryView::updateNotice);
    connect(&services.state, &WorkspaceState::filterChanged, this, &GalleryView::updateNotice);
    connect(&services.state, &WorkspaceState::filterChanged, this, &GalleryView::beganAnew);
    connect(&services.store, &LibraryStore::workspaceChanged, this, &GalleryView::beganAnew);
    connect(&services.state, &WorkspaceState::modeChanged, this, &GalleryView::updateNotice);
    connect(&services.state, &WorkspaceState::selectionChanged, this, &GalleryView::follow);
    connect(&services.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        // An empty gallery reads differently once the library has assets or jobs, so both tables
        // matter.
        if (changes.tables() & (LibraryTable::assets | LibraryTable::jobs))
            updateNotice();
    });
    updateNotice();
}

void GalleryView::updateNotice()
{
    const Tables &tables = m_services.store.tables();
    const bool inTrash = m_services.state.filter().location == QLatin1String("trash");
    const bool searching = m_services.state.mode().kind == WorkspaceMode::searchResults;
    const QString begin = QStringLiteral("Import media to start your collection.");
    GalleryNotice notice;
    // The first match wins: any shown item means no notice, and an empty trash is reported as such
    // even during a search.
    if (m_services.items.count() > 0)
        notice = {};
    else if (inTrash)
        notice = {QStringLiteral("Trash is empty"), QStringLiteral("Removed media stays recoverable here."), false, false};
    else if (searching)
        notice = {QStringLiteral("No matching media"), QStringLiteral("Try another search or reset your filters.")};
    else if (tables.assets.rows().isEmpty() && tables.jobs.rows().isEmpty())
        notice = {QStringLiteral("Welcome to Pelora Studio"), begin};
    else
        notice = {QStringLiteral("Nothing here yet"), begin};
    if (std::exchange(m_notice, notice) != notice)
        Q_EMIT noticeChanged();
}

double GalleryView::tileSize() const
{
    constexpr double usual = 210;
    // Clamped on reading too, as a stored size may lie outside the limits.
    return std::clamp(m_services.settings.get<double>(tileSizeKey).value_or(usual), smallestTile, largestTile);
}

void GalleryView::setTileSize(double size)
{
    // Clamped before comparing, or asking for more than the largest size would store and signal
    // the same size again and again.
    size = std::clamp(size, smallestTile, largestTile);
    if (size == tileSize())
        return;
    m_services.settings.set(tileSizeKey, size);
    Q_EMIT tileSizeChanged();
}

// Whatever inspects an item, the gallery shows where it is.
void GalleryView::follow()
{
    const std::optional<QUuid> inspected = m_services.state.inspectedID();
    // An empty id is remembered as well, so inspecting the same item again after clearing emits
    // reached() anew.
    if (std::exchange(m_inspected, inspected) == inspected || !inspected)
        return;
    if (const int row = m_services.items.rowOf(*inspected); row >= 0)
        Q_EMIT reached(row);
}

Rows<Asset> GalleryView::selected() const
{
    return assets(m_services.store.tables(), m_services.state.selection());
}

void GalleryView::open(const QUuid &id)
{
    m_services.state.openAsset(id, m_services.items.ids());
}

void GalleryView::click(const QUuid &id, int modifiers)
{
    // Remembered for doubleClick(), which gets no id.
    m_clicked = id;
    m_selection.select(id, Qt::KeyboardModifiers(modifiers));
}

void GalleryView::doubleClick()
{
    // The item may have disappeared since the click.
    if (asset(m_clicked))
        open(m_clicked);
}

void GalleryView::clickBeside()
{
    m_services.state.select({}, std::nullopt);
}

// Returns whether the key was used; apart from A without Ctrl, the keys handled here count as used
// even when nothing is selected. Up and Down move by a whole row, so with 5 columns Down steps 5
// items ahead.
bool GalleryView::press(int key, int modifiers, int columns)
{
    switch (key) {
    case Qt::Key_Left:
        m_selection.step(-1);
        return true;
    case Qt::Key_Right:
        m_selection.step(1);
        return true;
    case Qt::Key_Up:
        m_selection.step(-columns);
        return true;
    case Qt::Key_Down:
        m_selection.step(columns);
        return true;
    case Qt::Key_A:
        if (!(modifiers & Qt::ControlModifier))
            return false;
        m_selection.selectAll();
        return true;
    case Qt::Key_Space:
        if (const Rows<Asset> assets = selected(); !assets.isEmpty())
            Q_EMIT previewAsked(assets.first()->id);
        return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        if (const Rows<Asset> assets = selected(); !assets.isEmpty())
            open(assets.first()->id);
        return true;
    case Qt::Key_Delete:
        // What is in the trash already can't be sent there again.
        if (!selected().isEmpty() && m_services.state.filter().location != QLatin1String("trash"))
            Q_EMIT trashAsked();
        return true;
    }
    return false;
}

QList<QUrl> GalleryView::draggedFiles(const QUuid &id) const
{
    const QSet<QUuid> &selection = m_services.state.selection();
    const QSet<QUuid> dragged = selection.contains(id) ? selection : QSet{id};
    QList<QUrl> files;
    // Walks the rows rather than the set, which has no order, so the files come in gallery order
    // and selected items without a row are left out.
    for (int row = 0; row < m_services.items.count(); ++row) {
        if (const AssetRow &item = m_services.items.at(row); dragged.contains(item.id))
            files.append(url(m_services.store.requireLibrary(), *item.asset));
    }
    // Drops the items for which url() gave an empty address.
    files.removeAll(QUrl());
    return files;
}

void GalleryView::drag(const QUuid &id, QQuickItem *tile)
{
    const QList<QUrl> files = draggedFiles(id);
    if (files.isEmpty())
        return;
    // The flag is up only while dragFiles() runs.
    m_dragging = true;
    Q_EMIT draggingChanged();
    dragFiles(*tile, files, counted(files.size(), QStringLiteral("media item")));
    m_dragging = false;
    Q_EMIT draggingChanged();
}

void GalleryView::receive(const QList<QUrl> &files)
{
    run(m_services.drop.receive(files, m_services.state.filter().location));
}

void GalleryView::toggleFavorite(const QUuid &id)
{
    attempt([&] { m_services.curation.toggleFavorite(id); });
}

void GalleryView::rate(const QUuid &id, int stars)
{
    const Asset *rated = asset(id);
    // Choosing the present rating again clears it: at 3 stars, 3 gives 0 and 4 gives 4.
    if (rated)
        attempt([&] { m_services.curation.setRating({id}, rated->rating == stars ? 0 : stars); });
}

QString GalleryView::tip(const QUuid &id) const
{
    constexpr int mostCharacters = 400; // a prompt may be longer than the window is high
    const Asset *shown = asset(id);
    if (!shown)
        return {};
    const int row = m_services.items.rowOf(id);
    // The gallery's own name is preferred; an item without a row falls back to its file name.
    const QString name = row >= 0 ? m_services.items.at(row).name() : shown->filename();
    const QString when = QLocale().toString(shown->createdAt.toDateTime(), QLocale::ShortFormat);
    const QString start = firstCharacters(name, mostCharacters);
    // The ellipsis appears only if something was cut: 400 characters stay whole, 401 become 400
    // and the sign.
    return (start == name ? name : start + u'…') + u'\n' + shown->filename() + QStringLiteral(" · ") + when;
}

QString GalleryView::day(const QUuid &id) const
{
    const Asset *shown = asset(id);
    return shown ? dateText(shown->createdAt, QStringLiteral("MMMd")) : QString();
}
