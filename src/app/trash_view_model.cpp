#include "app/trash_view_model.h"

#include "base/text.h"
#include "shell/alerts.h"
#include "shell/pages.h"
#include "store/workspace_state.h"

#include <algorithm>

TrashViewModel::TrashViewModel(const Shell &shell, const GalleryModel &items)
    : m_shell(shell)
    , m_items(items)
{
    connect(&shell.state, &WorkspaceState::filterChanged, this, &TrashViewModel::changed);
    connect(&shell.state, &WorkspaceState::modeChanged, this, &TrashViewModel::changed);
    connect(&items, &GalleryModel::shownChanged, this, &TrashViewModel::changed);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &TrashViewModel::changed);
    connect(&shell.store, &LibraryStore::workChanged, this, &TrashViewModel::changed);
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & (LibraryTable::contactSheets | LibraryTable::sequences))
            Q_EMIT changed();
    });
    connect(this, &ViewModel::busyChanged, this, &TrashViewModel::changed);
    shell.alerts.follow(*this);
}

template<class Record>
static qsizetype trashedIn(const RecordTable<Record> &table)
{
    qsizetype count = 0;
    table.template each<&Record::deletedAt>([&](const std::optional<Date> &deletedAt) { count += deletedAt.has_value(); });
    return count;
}

bool TrashViewModel::isOffered() const
{
    const Tables &tables = m_shell.store.tables();
    return m_shell.state.filter().location == Place::trash && m_shell.pages.shown().listsPlace
        && (m_items.count() > 0 || trashedIn(tables.contactSheets) > 0 || trashedIn(tables.sequences) > 0);
}

static QString isOrAre(qsizetype count)
{
    return count == 1 ? u"is"_s : u"are"_s;
}

static QString listed(const QStringList &parts)
{
    return parts.size() < 2 ? parts.join(QString()) : parts.mid(0, parts.size() - 1).join(u", "_s) + u" and "_s + parts.last();
}

void TrashViewModel::ask()
{
    const Tables &tables = m_shell.store.tables();
    const qsizetype items = trashedIn(tables.assets);
    const qsizetype sheets = trashedIn(tables.contactSheets);
    const qsizetype sequences = trashedIn(tables.sequences);
    QStringList parts;
    QStringList message;
    if (items > 0) {
        parts.append(counted(items, u"item"_s));
        message.append(u"Gallery: %1, with %2 removed from your computer."_s.arg(
            parts.last(), items == 1 ? u"its file, prompt and history, is"_s : u"their files, prompts and history, are"_s));
    }
    if (sheets > 0) {
        parts.append(counted(sheets, u"contact sheet"_s));
        message.append(u"Contact Sheets: %1 removed. Items on %2 that are not in Trash are kept."_s.arg(
            counted(sheets, u"sheet"_s) + u' ' + isOrAre(sheets), sheets == 1 ? u"it"_s : u"them"_s));
    }
    if (sequences > 0) {
        parts.append(counted(sequences, u"sequence"_s));
        message.append(u"Sequences: %1 removed."_s.arg(parts.last() + u' ' + isOrAre(sequences)));
    }
    message.append(u"This cannot be undone."_s);
    m_shell.alerts.ask(
        {u"Permanently delete %1?"_s.arg(parts.isEmpty() ? u"everything in Trash"_s : listed(parts)), message.join(u"\n\n"_s),
            {{.title = u"Cancel"_s, .action = [] {}},
                {.title = u"Empty Trash"_s, .action = [this] { empty(); }, .destructive = true}}});
}

void TrashViewModel::empty()
{
    m_shell.state.select({}, std::nullopt);
    run(m_trash.emptyTrash(), [](int) {});
}
