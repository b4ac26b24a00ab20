#include "comparison/sheet_browser_view_model.h"

#include "providers/fal_catalog.h"
#include "shell/alerts.h"
#include "store/lookups.h"
#include "store/saved_sheets.h"

SheetLines::SheetLines(const LibraryStore &store, const FalCatalog &catalog)
    : m_store(store)
    , m_catalog(catalog)
{
}

void SheetLines::begin(const QList<QUuid> &sheets)
{
    beginResetModel();
    m_sheets = sheets;
    endResetModel();
}

void SheetLines::change(const QList<QUuid> &sheets, int columns)
{
    const int before = rowCount();
    const int after = lines(sheets.size(), columns);
    if (before < after)
        beginInsertRows({}, before, after - 1);
    else if (before > after)
        beginRemoveRows({}, after, before - 1);
    m_sheets = sheets;
    m_columns = columns;
    if (before < after)
        endInsertRows();
    else if (before > after)
        endRemoveRows();
    if (after > 0)
        Q_EMIT dataChanged(index(0), index(after - 1));
}

QVariant SheetLines::data(const QModelIndex &index, int) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid) || !m_store.library())
        return {};
    QList<SheetCard> cards;
    for (const QUuid &id : m_sheets.mid(qsizetype(index.row()) * m_columns, m_columns)) {
        if (const ContactSheet *sheet = m_store.tables().contactSheets.record(id))
            cards.append(SheetCard(*m_store.library(), m_catalog, *sheet));
    }
    return QVariant::fromValue(cards);
}

SheetBrowserViewModel::SheetBrowserViewModel(const Shell &shell)
    : m_shell(shell)
    , m_index(shell.store)
    , m_lines(shell.store, shell.catalog)
{
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (!m_index.follow(changes).isEmpty())
            update(Scroll::stay);
    });
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] {
        m_index.clear();
        update(Scroll::toTop);
    });
    connect(&shell.state, &WorkspaceState::filterChanged, this, [this] { update(Scroll::toTop); });
    connect(&shell.state, &WorkspaceState::modeChanged, this, [this] {
        if (m_stale)
            update(Scroll::toTop);
    });
    connect(&shell.catalog, &FalCatalog::changed, this, [this] { update(Scroll::stay); });
    shell.alerts.follow(*this);
}

void SheetBrowserViewModel::update(Scroll scroll)
{
    m_stale = m_shell.state.mode().kind != WorkspaceMode::contactSheets;
    if (m_stale)
        return;
    const GalleryFilter &filter = m_shell.state.filter();
    const QList<QUuid> sheets = m_index.find(filter.location, filter.search);
    if (scroll == Scroll::toTop && sheets != m_lines.sheets())
        m_lines.begin(sheets);
    else
        m_lines.change(sheets, columns());
    Q_EMIT changed();
}

void SheetBrowserViewModel::setColumns(int columns)
{
    if (columns == m_lines.columns() || columns < 1)
        return;
    m_lines.change(sheets(), columns);
    Q_EMIT changed();
}

QString SheetBrowserViewModel::emptyTitle() const
{
    if (!sheets().isEmpty())
        return {};
    if (!m_shell.state.filter().search.isEmpty())
        return u"No matching contact sheets"_s;
    return m_shell.state.filter().location == Place::trash ? u"No contact sheets in Trash"_s : u"No contact sheets here yet"_s;
}

QString SheetBrowserViewModel::emptyMessage() const
{
    if (!m_shell.state.filter().search.isEmpty())
        return u"Try another title, project, or model."_s;
    return m_shell.state.filter().location == Place::trash
        ? u"A contact sheet you delete is kept here until you restore it or empty the Trash."_s
        : u"Use Generate & Compare, or select 2–8 items in Gallery and choose Compare Selected. Your comparisons "
          "will be saved here."_s;
}

QList<QUuid> SheetBrowserViewModel::comparable() const
{
    const Tables &tables = m_shell.store.tables();
    QSet<QUuid> live;
    for (const QUuid &id : m_shell.state.selection()) {
        if (isLive(tables.assets.record(id)))
            live.insert(id);
        if (live.size() > SavedSheets::mostItems) // everything may be selected
            break;
    }
    if (!SavedSheets::canCompare(live.size()))
        return {};
    QList<QUuid> ids;
    for (const Asset *asset : assets(tables, live))
        ids.append(asset->id);
    return ids;
}

void SheetBrowserViewModel::openComparison()
{
    const QList<QUuid> ids = comparable();
    if (ids.isEmpty()) {
        m_shell.state.setMode({WorkspaceMode::contactSheets});
        return;
    }
    attempt([&] {
        const ContactSheet &sheet = m_shell.savedSheets.createContactSheet(ids, m_shell.state.filter().location.projectID());
        m_shell.state.openContactSheet({ContactSheetSource::saved, {sheet.id}});
    });
}

void SheetBrowserViewModel::open(const SheetCard &card)
{
    if (card.trashed)
        return;
    m_shell.state.select({}, std::nullopt);
    m_shell.state.openContactSheet({ContactSheetSource::saved, {card.id}});
}

QList<Choice> SheetBrowserViewModel::menu(const SheetCard &card)
{
    const auto remove = [=, this] { askDeletion(card); };
    if (card.trashed) {
        return {{.title = u"Restore"_s, .action = [=, this] { restore(card); }},
            {.title = u"Delete Permanently…"_s, .action = remove, .destructive = true}};
    }
    return {{.title = u"Compare"_s, .action = [=, this] { open(card); }},
        {.title = u"Rename…"_s, .action = [=, this] { beginRename(card); }},
        {.title = u"Move to Trash…"_s, .action = remove, .enabled = !card.generating}};
}

void SheetBrowserViewModel::beginRename(const SheetCard &card)
{
    m_renamed = card.id;
    setName(card.title);
    Q_EMIT renaming();
}

void SheetBrowserViewModel::setName(const QString &name)
{
    m_name = name;
    Q_EMIT nameChanged();
}

bool SheetBrowserViewModel::rename()
{
    return attempt([this] { m_shell.savedSheets.renameContactSheet(m_renamed, m_name); });
}

void SheetBrowserViewModel::restore(const SheetCard &card)
{
    attempt([&] { m_shell.savedSheets.restoreContactSheet(card.id); });
}

void SheetBrowserViewModel::askDeletion(const SheetCard &card)
{
    const auto answer = [&](const QString &title, void (SavedSheets::*operation)(const QUuid &), bool destructive) {
        return Choice{.title = title,
            .action = [this, id = card.id,
                          operation] { attempt([&, &sheets = m_shell.savedSheets] { (sheets.*operation)(id); }); },
            .destructive = destructive};
    };
    const Choice cancel{.title = u"Cancel"_s, .action = [] {}};
    const QString kept = u"Its media, prompts, and generation history stay in your library. "_s;
    if (card.trashed) {
        m_shell.alerts.ask({.title = u"Permanently delete “%1”?"_s.arg(card.title),
            .message = u"Only the sheet is removed. "_s + kept + u"This cannot be undone."_s,
            .answers = {cancel, answer(u"Delete Permanently"_s, &SavedSheets::deletePermanently, true)}});
    } else {
        m_shell.alerts.ask({.title = u"Move “%1” to Trash?"_s.arg(card.title),
            .message = kept + u"The sheet can be restored from Trash."_s,
            .answers = {cancel, answer(u"Move to Trash"_s, &SavedSheets::deleteContactSheet, false)}});
    }
}
