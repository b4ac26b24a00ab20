#include "gallery/gallery_view_model.h"

#include "base/settings.h"
#include "base/text.h"
#include "gallery/item_dialogs_view_model.h"
#include "gallery/media_drop.h"
#include "jobs/jobs.h"
#include "shell/alerts.h"
#include "shell/app_bus.h"
#include "store/lookups.h"
#include "ui/file_drag.h"

#include <QLocale>

#include <algorithm>

static const auto tileSizeKey = u"gridSize"_s;

GalleryViewModel::GalleryViewModel(const Shell &shell, Jobs &jobs, GalleryCells &cells, GallerySelection &selection,
    MediaDrop &drop, ItemControls &controls, ItemDialogsViewModel &dialogs, GettingStarted &gettingStarted)
    : m_shell(shell)
    , m_jobs(jobs)
    , m_cells(cells)
    , m_selection(selection)
    , m_drop(drop)
    , m_controls(controls)
    , m_dialogs(dialogs)
    , m_gettingStarted(gettingStarted)
{
    connect(&cells, &GalleryCells::layoutChanged, this, &GalleryViewModel::updateNotice);
    connect(&cells, &GalleryCells::focusedCardChanged, this, [this] {
        if (m_cells.focusedJobSlot())
            Q_EMIT reached(m_cells.focusedCell());
    });
    connect(&shell.state, &WorkspaceState::filterChanged, this, &GalleryViewModel::updateNotice);
    connect(&shell.state, &WorkspaceState::filterChanged, this, &GalleryViewModel::beganAnew);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &GalleryViewModel::beganAnew);
    connect(&shell.state, &WorkspaceState::modeChanged, this, &GalleryViewModel::updateNotice);
    connect(&shell.state, &WorkspaceState::selectionChanged, this, &GalleryViewModel::follow);
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & (LibraryTable::assets | LibraryTable::jobs))
            updateNotice();
    });
    connect(&m_items, &GalleryModel::focusedRowChanged, this, &GalleryViewModel::focusedRowChanged);
    connect(&cells, &GalleryCells::layoutChanged, this, &GalleryViewModel::focusedRowChanged);
    connect(&cells, &GalleryCells::focusedCardChanged, this, &GalleryViewModel::focusedRowChanged);
    updateNotice();
    addItemActions();
    shell.alerts.follow(*this);
}

void GalleryViewModel::updateNotice()
{
    const Tables &tables = m_shell.store.tables();
    const bool inTrash = m_shell.state.filter().location == Place::trash;
    const bool searching = m_shell.state.mode().kind == WorkspaceMode::searchResults;
    GalleryNotice notice;
    if (m_cells.count() > 0)
        notice = {};
    else if (inTrash)
        notice = {.title = u"Trash is empty"_s,
            .message = u"Removed media stays recoverable here."_s,
            .rose = false,
            .offersImport = false};
    else if (searching)
        notice = {u"No matching media"_s, u"Try another search or reset your filters."_s};
    else if (tables.assets.isEmpty() && tables.jobs.isEmpty())
        notice.welcomes = true;
    else
        notice = {u"Create something"_s, u"Describe an image or a task below.\nOr import media to start your collection."_s};
    if (std::exchange(m_notice, notice) != notice)
        Q_EMIT noticeChanged();
}

double GalleryViewModel::tileSize() const
{
    constexpr double usual = 210;
    return std::clamp(m_shell.settings.get<double>(tileSizeKey).value_or(usual), smallestTile, largestTile);
}

void GalleryViewModel::setTileSize(double size)
{
    size = std::clamp(size, smallestTile, largestTile);
    if (size == tileSize())
        return;
    m_shell.settings.set(tileSizeKey, size);
    Q_EMIT tileSizeChanged();
}

// Whatever inspects an item, the gallery shows where it is.
void GalleryViewModel::follow()
{
    const std::optional<QUuid> inspected = m_shell.state.inspectedID();
    if (std::exchange(m_inspected, inspected) == inspected || !inspected)
        return;
    if (const int row = m_items.rowOf(*inspected); row >= 0)
        Q_EMIT reached(m_cells.cellOfRow(row));
}

Rows<Asset> GalleryViewModel::selected() const
{
    return assets(m_shell.store.tables(), m_shell.state.selection());
}

void GalleryViewModel::open(const QUuid &id)
{
    m_shell.state.openAsset(id, m_items.ids());
}

void GalleryViewModel::openGeneration(const QUuid &jobID, int outputIndex)
{
    focusCard(jobID, outputIndex);
    m_shell.state.openGeneration(jobID, outputIndex, m_items.ids());
}

void GalleryViewModel::click(const QUuid &id, int modifiers)
{
    m_clicked = id;
    m_selection.select(id, Qt::KeyboardModifiers(modifiers));
}

void GalleryViewModel::doubleClick()
{
    if (asset(m_clicked))
        open(m_clicked);
}

void GalleryViewModel::clickBeside()
{
    m_cells.focusCard(std::nullopt);
}

QList<Choice> GalleryViewModel::focusedMenu()
{
    const int row = m_items.focusedRow();
    return row < 0 ? QList<Choice>() : menu(m_items.at(row).id);
}

// The focus goes on to the next cell, or back from the last one.
void GalleryViewModel::dismiss(const QUuid &jobID)
{
    if (m_shell.store.tables().jobs.record(jobID)->isActive())
        return;
    m_selection.step(m_cells.focusedCell() + 1 < m_cells.count() ? 1 : -1);
    m_jobs.queue().dismiss(jobID);
}

bool GalleryViewModel::press(int key, int modifiers, int columns, bool held)
{
    // A key that is held down must not buy a failing job again and again, nor go on deleting beyond the card.
    if (held && (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Delete))
        return true;
    const QHash<int, int> steps{{Qt::Key_Left, -1}, {Qt::Key_Right, 1}, {Qt::Key_Up, -columns}, {Qt::Key_Down, columns}};
    if (const int step = steps.value(key)) {
        if (modifiers & Qt::ShiftModifier)
            m_selection.extend(step);
        else
            m_selection.step(step);
        return true;
    }
    const std::optional<JobSlot> card = m_cells.focusedJobSlot();
    const bool commands = modifiers & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    // Whoever writes here means the prompt. The Return that ends it must not buy a failed job again.
    if (card && key > Qt::Key_Space && key < Qt::Key_Escape && !commands)
        clickBeside();
    switch (key) {
    case Qt::Key_A:
        if (!(modifiers & Qt::ControlModifier))
            return false;
        m_selection.selectAll();
        return true;
    case Qt::Key_Space:
        if (const Rows<Asset> assets = selected(); !assets.isEmpty())
            m_dialogs.showPreview(assets.first()->id);
        return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        if (card && m_shell.store.tables().jobs.record(card->jobID)->isActive())
            openGeneration(card->jobID, card->index);
        else if (card)
            m_jobs.queue().retry(card->jobID);
        else if (const Rows<Asset> assets = selected(); !assets.isEmpty())
            open(assets.first()->id);
        return true;
    case Qt::Key_Delete:
        if (card)
            dismiss(card->jobID);
        else if (!selected().isEmpty() && m_shell.state.filter().location != Place::trash)
            m_dialogs.askTrash();
        return true;
    }
    return false;
}

QList<QUrl> GalleryViewModel::draggedFiles(const QUuid &id) const
{
    const QSet<QUuid> &selection = m_shell.state.selection();
    const QSet<QUuid> dragged = selection.contains(id) ? selection : QSet{id};
    QList<QUrl> files;
    for (int row = 0; row < m_items.count(); ++row) {
        if (const AssetRow &item = m_items.at(row); dragged.contains(item.id))
            files.append(url(m_shell.store.requireLibrary(), *m_items.asset(row)));
    }
    files.removeAll(QUrl());
    return files;
}

void GalleryViewModel::drag(const QUuid &id, QQuickItem *tile)
{
    const QList<QUrl> files = draggedFiles(id);
    if (files.isEmpty())
        return;
    m_dragging = true;
    Q_EMIT draggingChanged();
    dragFiles(*tile, files, counted(files.size(), u"media item"_s));
    m_dragging = false;
    Q_EMIT draggingChanged();
}

void GalleryViewModel::receive(const QList<QUrl> &files)
{
    run(m_drop.receive(files, m_shell.state.filter().location));
}

void GalleryViewModel::importMedia()
{
    Q_EMIT m_shell.bus.peloraImport();
}

QString GalleryViewModel::tip(const QUuid &id) const
{
    constexpr int mostCharacters = 400; // a prompt may be longer than the window is high
    const Asset *shown = asset(id);
    if (!shown)
        return {};
    const int row = m_items.rowOf(id);
    const QString name = row >= 0 ? m_items.nameOf(*m_items.asset(row)) : shown->filename();
    const QString when = QLocale().toString(shown->createdAt.toDateTime(), QLocale::ShortFormat);
    const QString start = firstCharacters(name, mostCharacters);
    return (start == name ? name : start + u'…') + u'\n' + shown->filename() + u" · "_s + when;
}

QString GalleryViewModel::day(const QUuid &id) const
{
    const Asset *shown = asset(id);
    return shown ? dateText(shown->createdAt, u"MMMd"_s) : QString();
}
