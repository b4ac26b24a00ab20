/*
 * Shows the saved references of a scope that match a search, as lines of items under a heading for
 * each kind, and runs the commands on them. prepare caches sorted entries and their search texts;
 * refresh filters these, cuts them into lines and passes them to m_lines, which is given describe
 * for the contents of an item. Changes of scope, search, columns or store all end in refresh,
 * which does nothing while the browser is out of sight. Keys move m_focused through the lines that
 * refresh made last.
 */
#include "references/saved_reference_browser_view_model.h"

#include "base/text.h"
#include "model/references.h"
#include "shell/alerts.h"
#include "store/lookups.h"
#include "ui/isolated.h"

#include <algorithm>

// What the cache of prepare is made from. Projects are among it because the name of a reference's
// project can be searched for.
static constexpr LibraryTables namedTables = LibraryTable::savedReferences | LibraryTable::projects;

static QString global()
{
    return u"Global"_s;
}

// A reference without a project, or with one that has no record, counts as global in this text.
static QString placeOf(const Tables &tables, const SavedReference &reference)
{
    const Project *project = tables.projects.record(reference.projectID.value_or(QUuid()));
    return project ? project->name : global();
}

SavedReferenceBrowserViewModel::SavedReferenceBrowserViewModel(
    const Shell &shell, std::function<void(const QUuid &referenceID)> attach)
    : m_shell(shell)
    , m_attach(std::move(attach))
    , m_lines([this](const QUuid &id) { return describe(id); })
{
    shell.alerts.follow(*this);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] { refresh(); });
    // Assets matter here although the cache doesn't depend on them: the pictures and the image
    // count of an item do.
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & (namedTables | LibraryTable::assets))
            refresh();
    });
}

void SavedReferenceBrowserViewModel::setListing(bool listing)
{
    if (std::exchange(m_listing, listing) == listing)
        return;
    // Catches up on whatever changed while the browser was out of sight. When it is hidden
    // instead, refresh returns at once and the old lines stay.
    refresh();
    Q_EMIT listingChanged();
}

void SavedReferenceBrowserViewModel::setColumns(int columns)
{
    if (std::exchange(m_columns, columns) == columns)
        return;
    // Another number of columns only rearranges the same records.
    refresh(Records::same);
    Q_EMIT columnsChanged();
}

void SavedReferenceBrowserViewModel::setScope(const Scope &scope)
{
    if (std::exchange(m_scope, scope) == scope)
        return;
    // Not Records::same: the badge of an item depends on the scope, so its description can change
    // although its record didn't.
    refresh();
    Q_EMIT reached(0);
}

void SavedReferenceBrowserViewModel::setSearch(const QString &search)
{
    if (std::exchange(m_search, search) == search)
        return;
    refresh(Records::same);
    Q_EMIT searchChanged();
    Q_EMIT reached(0);
}

static const QStringList &kinds()
{
    // The order of the headings. The position in this list is what Entry::kind holds, so sorting
    // by that number sorts by heading.
    static const QStringList inOrder{u"Character"_s, u"Product"_s, u"Style"_s, u"Brand"_s, u"Location"_s, u"Generic"_s};
    return inOrder;
}

// References are sorted, and their texts folded, only after one of them has changed: each key of a search goes through all.
void SavedReferenceBrowserViewModel::prepare()
{
    // m_preparedRevision is empty at first and so equals no revision, which makes the first call
    // always prepare.
    const quint64 revision = m_shell.store.revision(namedTables);
    if (std::exchange(m_preparedRevision, revision) == revision)
        return;
    const Tables &tables = m_shell.store.tables();
    m_entries.clear();
    m_texts = {};
    for (const SavedReference *reference : tables.savedReferences.rows()) {
        // A kind that isn't in the list has no heading to go under, so such a reference is left
        // out.
        const auto kind = int(kinds().indexOf(reference->kind));
        if (kind < 0)
            continue;
        // The number of entries so far is also the row of this one's text. It is stored because
        // sorting moves the entries but not the texts.
        const auto text = int(m_entries.size());
        const QStringList texts{reference->name, reference->kind, reference->notes, placeOf(tables, *reference)};
        m_texts.set(text, folded(texts.join(u' ')).toUtf8());
        m_entries.push_back({reference->id, reference->projectID, kind, naturalSortKey(reference->name), text});
    }
    // Stable, so that references of the same kind and name keep the order of the table.
    std::ranges::stable_sort(
        m_entries, [](const Entry &a, const Entry &b) { return a.kind != b.kind ? a.kind < b.kind : a.order < b.order; });
}

// For project A with global ones included, this lets through those of A and those without a
// project, but none of project B. On the global page only those without a project pass.
bool SavedReferenceBrowserViewModel::isListed(const Entry &entry) const
{
    const bool isGlobal = !entry.projectID;
    return m_scope.ofProject ? entry.projectID == m_scope.projectID || (m_scope.withGlobal && isGlobal) : isGlobal;
}

void SavedReferenceBrowserViewModel::refresh(Records records)
{
    if (!m_listing)
        return;
    prepare();
    // One flag for each row of m_texts, so it is read by entry.text and not by the position in
    // m_entries. The search is folded just as the texts were, or the two wouldn't match.
    std::vector<bool> found(m_entries.size());
    m_texts.find(folded(m_search).toUtf8(), found);
    QList<SavedReferenceLines::Line> lines;
    int kind = -1;
    qsizetype first = 0; // the line under the heading of this kind
    bool keepsFocus = false;
    for (const Entry &entry : m_entries) {
        if (!found[entry.text] || !isListed(entry))
            continue;
        // Entries are sorted by kind, so a change of kind starts a new section, and each heading
        // comes up once. The initial -1 equals no kind and gives the first entry its heading.
        if (std::exchange(kind, entry.kind) != entry.kind) {
            first = lines.size();
            lines.append({.heading = kinds()[kind] == u"Generic"_s ? u"Other"_s : kinds()[kind]});
        } else if (lines.last().ids.size() == m_columns) {
            // With 2 columns, 5 references of a kind make lines of 2, 2 and 1. Only the first has
            // the heading, and its count reaches 5.
            lines.append(SavedReferenceLines::Line());
        }
        lines.last().ids.append(entry.id);
        ++lines[first].count;
        keepsFocus |= entry.id == m_focused;
    }
    // An empty list without a search isn't a failed search, and doesn't count as one.
    m_nothingFound = lines.isEmpty() && !m_search.isEmpty();
    // A focused reference that is no longer listed hands the focus to the first one, or to a null
    // id when the list is empty. A line is only added together with an id, so the first line has
    // one.
    if (!keepsFocus)
        m_focused = lines.isEmpty() ? QUuid() : lines.first().ids.first();
    m_lines.set(lines, records);
    Q_EMIT refreshed();
}

SavedReferenceItem SavedReferenceBrowserViewModel::describe(const QUuid &referenceID) const
{
    const SavedReference *reference = this->reference(referenceID);
    if (!reference) // removed, and leaving
        return {};
    const Tables &tables = m_shell.store.tables();
    QList<QUrl> pictures;
    // Only live images are shown and counted. When none is left, the text says that they are in
    // Trash.
    for (const QUuid &id : m_shell.savedReferences.liveImages(*reference))
        pictures.append(thumbnailURL(*m_shell.store.library(), *tables.assets.record(id)));
    return {.id = reference->id,
        .name = reference->name,
        .mention = u'@' + isolated(ReferenceBinding::handle(reference->name)),
        .count = pictures.isEmpty() ? u"· images in Trash"_s : u"· "_s + counted(pictures.size(), u"image"_s),
        .place = placeOf(tables, *reference),
        .badge = m_scope.ofProject && !reference->projectID ? global() : QString(),
        .pictures = pictures};
}

void SavedReferenceBrowserViewModel::edit(const QUuid &referenceID)
{
    // The id may belong to a reference that has been removed since; then nothing happens.
    if (const SavedReference *reference = this->reference(referenceID))
        m_shell.savedReferences.editReference(*reference);
}

void SavedReferenceBrowserViewModel::add()
{
    // On the page of a project the draft starts in that project, on the global page in none.
    m_shell.savedReferences.setDraft(SavedReferenceDraft{.projectID = m_scope.ofProject ? m_scope.projectID : std::nullopt});
}

void SavedReferenceBrowserViewModel::remove(const QUuid &referenceID)
{
    m_shell.alerts.ask(
        {u"Delete this saved reference?"_s, u"Images and previous generations are kept. Only the reusable group is removed."_s,
            {{.title = u"Cancel"_s, .action = [] {}},
                {.title = u"Delete Reference"_s,
                    .action = [=, this] { attempt([&] { m_shell.savedReferences.removeSavedReference(referenceID); }); },
                    .destructive = true}}});
}

QList<Choice> SavedReferenceBrowserViewModel::menu(const QUuid &referenceID)
{
    const SavedReference *reference = this->reference(referenceID);
    if (!reference)
        return {};
    // The actions keep the id and not the record, which may have changed or gone by the time one
    // is chosen.
    return {{.title = u"Attach"_s, .action = [=, this] { attach(referenceID); }},
        {.title = u"Edit…"_s, .action = [=, this] { edit(referenceID); }}, {.title = u"Move to"_s, .choices = places(*reference)},
        {}, {.title = u"Delete…"_s, .action = [=, this] { remove(referenceID); }, .destructive = true}};
}

QList<Choice> SavedReferenceBrowserViewModel::places(const SavedReference &reference)
{
    // The place where the reference already is can't be chosen: for one in project A, the entry of
    // A is disabled. The id is copied because the action outlives the reference passed in.
    const auto choice = [&](const QString &title, const std::optional<QUuid> &projectID) {
        return Choice{.title = title,
            .action = [=, this, id = reference.id] { attempt([&] { m_shell.savedReferences.moveReference(id, projectID); }); },
            .enabled = reference.projectID != projectID};
    };
    QList<Choice> choices = projectChoices(m_shell.store.tables(), u"Global References"_s, Archived::leftOut, choice);
    choices.insert(1, Choice());
    return choices;
}

void SavedReferenceBrowserViewModel::focus(const QUuid &referenceID)
{
    // The lines stay as they are; refreshed is emitted because it is the signal that announces a
    // new value of focused.
    if (std::exchange(m_focused, referenceID) != referenceID)
        Q_EMIT refreshed();
}

qsizetype SavedReferenceBrowserViewModel::focusedLine() const
{
    const QList<SavedReferenceLines::Line> &lines = m_lines.lines();
    const auto found = std::ranges::find_if(lines, [this](const auto &line) { return line.ids.contains(m_focused); });
    return found == lines.end() ? -1 : found - lines.begin();
}

QList<Choice> SavedReferenceBrowserViewModel::focusedMenu()
{
    if (const qsizetype line = focusedLine(); line >= 0)
        Q_EMIT reached(int(line));
    return menu(m_focused);
}

void SavedReferenceBrowserViewModel::step(qsizetype line, qsizetype column)
{
    // Beyond the first or last line the focus stays where it is.
    if (line < 0 || line >= m_lines.lines().size())
        return;
    const QList<QUuid> &ids = m_lines.lines()[line].ids;
    // A shorter line takes the focus on its last item: from column 2 down to a line of one item
    // leads to column 0.
    focus(ids[std::min(column, ids.size() - 1)]);
    Q_EMIT reached(int(line));
}

bool SavedReferenceBrowserViewModel::press(int key)
{
    const qsizetype line = focusedLine();
    if (line < 0)
        return false;
    const QList<QUuid> &ids = m_lines.lines()[line].ids;
    const qsizetype column = ids.indexOf(m_focused);
    switch (key) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
        edit(m_focused);
        return true;
    case Qt::Key_Up:
        step(line - 1, column);
        return true;
    case Qt::Key_Down:
        step(line + 1, column);
        return true;
    case Qt::Key_Left:
        // At the start of a line, Left goes to the end of the line before. m_columns is past the
        // last item of any line, and step brings it back to that item.
        column > 0 ? step(line, column - 1) : step(line - 1, m_columns);
        return true;
    case Qt::Key_Right:
        // After the last item of a line, Right goes on to the first of the next. The key counts as
        // used even if there is no next line.
        column + 1 < ids.size() ? step(line, column + 1) : step(line + 1, 0);
        return true;
    default:
        return false;
    }
}
