/*
 * Keeps a page of saved cards in step with the store, the filter and the mode, and carries out
 * what is chosen from a card's menu. The derived page finds the IDs and makes the cards; CardLines
 * cuts the IDs into lines and asks for cards when a line is read. list() takes the order as found,
 * while refresh() keeps the order that is on show. Renaming, restoring and deleting run the
 * derived page's operations through attempt(), since these may throw.
 */
#include "gallery/card_browser.h"

#include "base/text.h"
#include "providers/fal_catalog.h"
#include "shell/alerts.h"

void CardLines::begin(const QList<QUuid> &ids)
{
    beginResetModel();
    m_ids = ids;
    endResetModel();
}

void CardLines::change(const QList<QUuid> &ids, int columns)
{
    const int before = rowCount();
    const int after = lines(ids.size(), columns);
    if (before < after)
        beginInsertRows({}, before, after - 1);
    else if (before > after)
        beginRemoveRows({}, after, before - 1);
    m_ids = ids;
    m_columns = columns;
    if (before < after)
        endInsertRows();
    else if (before > after)
        endRemoveRows();
    // Lines come and go at the end, wherever the cards changed, so the remaining ones have to be
    // read again. An empty list has no index to name.
    if (after > 0)
        Q_EMIT dataChanged(index(0), index(after - 1));
}

QVariant CardLines::data(const QModelIndex &index, int) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    QList<SavedCard> cards;
    for (const QUuid &id : m_ids.mid(qsizetype(index.row()) * m_columns, m_columns)) {
        if (const std::optional<SavedCard> card = m_make(id))
            cards.append(*card);
    }
    return QVariant::fromValue(cards);
}

CardBrowser::CardBrowser(const Shell &shell, WorkspaceMode::Kind mode, const Words &words)
    : m_shell(shell)
    , m_mode(mode)
    , m_words(words)
{
    // Nothing is listed during construction, as find() and card() belong to the derived class,
    // which doesn't exist yet. The signals bring the first list.
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (follow(changes))
            refresh();
    });
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] {
        forget();
        list();
    });
    connect(&shell.state, &WorkspaceState::filterChanged, this, &CardBrowser::list);
    connect(&shell.state, &WorkspaceState::modeChanged, this, &CardBrowser::list);
    connect(&shell.catalog, &FalCatalog::changed, this, &CardBrowser::refresh);
    shell.alerts.follow(*this);
}

void CardBrowser::list()
{
    // A hidden page does no searching. It catches up when modeChanged brings it into view.
    if (!isShown())
        return;
    const QList<QUuid> found = find(m_shell.state.filter().location, m_shell.state.filter().search);
    // The comparison includes the order. The same IDs go through change(), which has the cards
    // made again without sending the view back to the top.
    if (found != ids())
        m_lines.begin(found);
    else
        m_lines.change(found, columns());
    Q_EMIT changed();
}

// No card moves under somebody's hand: those that are listed stay in their order, and a new one comes after the one before it.
static QList<QUuid> inOrderOf(const QList<QUuid> &shown, const QList<QUuid> &found)
{
    const QSet<QUuid> staying(found.begin(), found.end());
    QList<QUuid> ids = shown;
    ids.removeIf([&](const QUuid &id) { return !staying.contains(id); });
    const QSet<QUuid> known(ids.begin(), ids.end());
    for (qsizetype i = 0; i < found.size(); ++i) {
        // The one before is in the list by now, either shown already or just inserted. With C, A
        // shown and N, A, B, C found, N goes to the front and B after A, which gives N, C, A, B.
        if (!known.contains(found[i]))
            ids.insert(i == 0 ? 0 : ids.indexOf(found[i - 1]) + 1, found[i]);
    }
    return ids;
}

void CardBrowser::refresh()
{
    if (!isShown())
        return;
    const GalleryFilter &filter = m_shell.state.filter();
    m_lines.change(inOrderOf(ids(), find(filter.location, filter.search)), columns());
    Q_EMIT changed();
}

void CardBrowser::setColumns(int columns)
{
    // Fewer than one column would make lines() divide by zero.
    if (columns == m_lines.columns() || columns < 1)
        return;
    QList<QUuid> listed = ids();
    listed.removeIf([this](const QUuid &id) { return !card(id); }); // a hidden page hasn't heard of what was deleted
    m_lines.change(listed, columns);
    Q_EMIT changed();
}

QString CardBrowser::emptyTitle() const
{
    if (!ids().isEmpty())
        return {};
    if (!m_shell.state.filter().search.isEmpty())
        return u"No matching %1s"_s.arg(m_words.thing);
    return m_shell.state.filter().location == Place::trash ? u"No %1s in Trash"_s.arg(m_words.thing)
                                                           : u"No %1s here yet"_s.arg(m_words.thing);
}

QString CardBrowser::emptyMessage() const
{
    if (!m_shell.state.filter().search.isEmpty())
        return m_words.searched;
    return m_shell.state.filter().location == Place::trash
        ? u"A %1 you delete is kept here until you restore it or empty the Trash."_s.arg(m_words.thing)
        : m_words.beginning;
}

bool CardBrowser::areMakersOffered() const
{
    const GalleryFilter &filter = m_shell.state.filter();
    // A search that finds nothing hides the makers, but a page that is empty without a search
    // offers them.
    return filter.location != Place::trash && (filter.search.isEmpty() || !ids().isEmpty());
}

bool CardBrowser::listsPlace()
{
    return m_shell.state.filter().location != Place::trash || !find(Place::trash, {}).isEmpty();
}

QString CardBrowser::things() const
{
    // The plural is made with an s here and in emptyTitle(), so a derived page needs a thing that
    // takes one.
    return capitalizedWords(m_words.thing) + u's';
}

QString CardBrowser::renameTitle() const
{
    return u"Rename "_s + capitalizedWords(m_words.thing);
}

void CardBrowser::open(const SavedCard &card)
{
    if (!card.trashed)
        show(card.id);
}

QList<Choice> CardBrowser::menu(const SavedCard &card)
{
    // The actions copy the card, because they run after the reference passed to menu() may have
    // ended.
    const auto remove = [=, this] { askDeletion(card); };
    if (card.trashed) {
        return {{.title = u"Restore"_s, .action = [=, this] { restore(card); }},
            {.title = u"Delete Permanently…"_s, .action = remove, .destructive = true}};
    }
    return {{.title = m_words.open, .action = [=, this] { open(card); }},
        {.title = u"Rename…"_s, .action = [=, this] { beginRename(card); }},
        {.title = u"Move to Trash…"_s, .action = remove, .enabled = !card.generating}};
}

void CardBrowser::beginRename(const SavedCard &card)
{
    // rename() gets a name alone and relies on this ID, so beginRename() has to come first.
    m_renamed = card.id;
    Q_EMIT renaming(card.title);
}

bool CardBrowser::rename(const QString &name)
{
    return attempt([&] { setTitle(m_renamed, name); });
}

void CardBrowser::restore(const SavedCard &card)
{
    attempt([&] { takeFromTrash(card.id); });
}

void CardBrowser::askDeletion(const SavedCard &card)
{
    const auto answer = [&](const QString &title, void (CardBrowser::*operation)(const QUuid &), bool destructive) {
        // The ID and the operation are copied for the time when the answer is chosen. A call
        // through the member pointer is still virtual and reaches the derived page's operation.
        return Choice{.title = title,
            .action = [this, id = card.id, operation] { attempt([&] { (this->*operation)(id); }); },
            .destructive = destructive};
    };
    const Choice cancel{.title = u"Cancel"_s, .action = [] {}};
    if (card.trashed) {
        m_shell.alerts.ask({.title = u"Permanently delete “%1”?"_s.arg(card.title),
            .message = u"Only the %1 is removed. %2 This cannot be undone."_s.arg(m_words.brief, m_words.kept),
            .answers = {cancel, answer(u"Delete Permanently"_s, &CardBrowser::deletePermanently, true)}});
    } else {
        m_shell.alerts.ask({.title = u"Move “%1” to Trash?"_s.arg(card.title),
            .message = u"%1 The %2 can be restored from Trash."_s.arg(m_words.kept, m_words.brief),
            .answers = {cancel, answer(u"Move to Trash"_s, &CardBrowser::moveToTrash, false)}});
    }
}
