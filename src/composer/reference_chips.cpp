/*
 * Shows the references of the request as rows of a list, and turns the choices of a chip's menu
 * into edits of that request. Control runs in a circle: an edit changes the composer state, its
 * signal calls refresh(), which has chips() work out the wanted rows and then brings m_chips in
 * line step by step. The menu's actions don't touch m_chips themselves, so each change of a row is
 * announced to the views in refresh().
 */
#include "composer/reference_chips.h"

#include "store/lookups.h"
#include "ui/isolated.h"

ReferenceChips::ReferenceChips(const Shell &shell, ComposerState &state)
    : m_store(shell.store)
    , m_state(state)
    , m_editor(shell)
{
    connect(&state, &ComposerState::requestChanged, this, &ReferenceChips::refresh);
    connect(&m_store, &LibraryStore::workspaceChanged, this, &ReferenceChips::refresh);
    // A chip shows a thumbnail and whether its image is in the Trash, so changes to assets matter
    // even when the request stays the same.
    connect(&m_store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & LibraryTable::assets)
            refresh();
    });
}

QList<ReferenceChips::Chip> ReferenceChips::chips() const
{
    QList<Chip> chips;
    int position = 0;
    for (const ReferenceBinding &reference : m_state.request().orderedReferences()) {
        // Counted before a lost image is skipped: if the second of three is gone, the chips read 1
        // and 3, which are still their places in the request.
        ++position;
        const Asset *asset = m_store.tables().assets.record(reference.assetID);
        if (!asset)
            continue;
        const qsizetype marks = position == 1 ? m_state.request().markup.value_or(QList<MarkupBox>()).size() : 0;
        QStringList detail;
        if (marks > 0)
            detail.append(counted(int(marks), u"mark"_s));
        // An image with marks but no role shows just the count of marks, one with both shows both,
        // and one with neither shows the invitation to name it.
        if (reference.role || marks == 0)
            detail.append(reference.role.value_or(u"Name / role…"_s));
        // Replaces marks and role instead of being added to them.
        if (isTrashed(asset))
            detail = {u"In the Trash"_s};
        chips.append({.assetID = asset->id,
            .thumbnail = thumbnailURL(m_store.requireLibrary(), *asset),
            .title = u"%1 · @%2"_s.arg(QString::number(position), isolated(ReferenceBinding::handle(reference.label))),
            .detail = detail.join(u" · "_s),
            .marked = marks > 0});
    }
    return chips;
}

// Chips that stay keep their places on the screen, so that a panel can point at one of them.
void ReferenceChips::refresh()
{
    const QList<Chip> wanted = chips();
    const auto find = [](const QList<Chip> &list, const QUuid &id, int from) {
        const auto found = std::find_if(list.begin() + from, list.end(), [&](const Chip &chip) { return chip.assetID == id; });
        return found == list.end() ? -1 : int(found - list.begin());
    };
    // Goes from the end, so that a removal doesn't shift the rows still to be looked at.
    for (int row = rowCount() - 1; row >= 0; --row) {
        if (find(wanted, m_chips[row].assetID, 0) >= 0)
            continue;
        beginRemoveRows({}, row, row);
        m_chips.removeAt(row);
        endRemoveRows();
    }
    // After each round, the rows up to this one equal the wanted ones. With A C shown and C A D
    // wanted, C moves from row 1 to 0, A is then in place, and D is inserted at row 2.
    for (int row = 0; row < wanted.size(); ++row) {
        // The search starts at this row, so finished rows aren't taken again and an image that is
        // wanted twice gets a second chip.
        const int from = row < rowCount() ? find(m_chips, wanted[row].assetID, row) : -1;
        if (from < 0) {
            beginInsertRows({}, row, row);
            m_chips.insert(row, wanted[row]);
            endInsertRows();
        } else if (from > row) {
            beginMoveRows({}, from, from, {}, row);
            m_chips.move(from, row);
            endMoveRows();
        }
        // A chip that stayed may still read differently, for instance because its number changed.
        // Only those rows are announced.
        if (std::exchange(m_chips[row], wanted[row]) != wanted[row])
            Q_EMIT dataChanged(index(row), index(row));
    }
    if (rowCount() > wanted.size()) { // one image that was attached twice
        // The first loop keeps both chips of such an image, because its ID is still wanted. The
        // surplus one has been pushed behind the wanted rows by now.
        beginRemoveRows({}, int(wanted.size()), rowCount() - 1);
        m_chips.resize(wanted.size());
        endRemoveRows();
    }
}

void ReferenceChips::move(const QUuid &assetID, int places)
{
    m_state.edit([&](GenerationRequest &request) {
        const qsizetype from = request.referenceIDs.indexOf(assetID);
        const qsizetype to = from + places;
        // The test of from is needed besides that of to: a missing image has index -1, and one
        // place later would give 0, a valid target. With three images, moving the last one later
        // gives 3 and is ignored.
        if (from >= 0 && to >= 0 && to < request.referenceIDs.size())
            request.referenceIDs.swapItemsAt(from, to);
    });
}

void ReferenceChips::remove(const QUuid &assetID)
{
    m_state.edit([&](GenerationRequest &request) { request.referenceIDs.removeAll(assetID); });
}

void ReferenceChips::markUp(const QUuid &assetID)
{
    m_editor.edit(assetID, m_state.request().markup.value_or(QList<MarkupBox>()), [=, this](const QList<MarkupBox> &boxes) {
        // The editor reports its boxes through this callback, when another image may have become
        // the first. Marks for the old one are then dropped. On an empty list, value(0) gives a
        // null ID instead of failing.
        if (m_state.request().referenceIDs.value(0) == assetID)
            m_state.setMarkup(boxes, assetID);
    });
}

// Only the first image can be marked.
QList<Choice> ReferenceChips::markChoices(const QUuid &assetID)
{
    const GenerationRequest &request = m_state.request();
    const Asset *asset = m_store.tables().assets.record(assetID);
    if (request.referenceIDs.value(0) != assetID || !asset || asset->type() != MediaType::image)
        return {};
    const auto edit = [=, this] { markUp(assetID); };
    if (!request.markup)
        return {{.title = u"Mark Up Changes…"_s, .action = edit}, {}};
    // An unset option also differs from false, so marks confine the change unless that was
    // expressly turned off.
    const bool confined = request.confineToMarks != false;
    const auto toggle = [=, this] {
        // Turning it on again clears the option rather than storing true.
        m_state.edit([&](GenerationRequest &next) { next.confineToMarks = confined ? std::optional(false) : std::nullopt; });
    };
    return {{.title = u"Edit Marks…"_s, .action = edit},
        {.title = u"Remove Marks"_s, .action = [=, this] { m_state.setMarkup({}, assetID); }},
        {.title = u"Change Only the Marked Areas"_s, .action = toggle, .selected = confined}, {}};
}

QList<Choice> ReferenceChips::menu(const QUuid &assetID)
{
    const QList<QUuid> &ids = m_state.request().referenceIDs;
    // Whether a move is enabled is decided when the menu is built; move() tests the range again
    // when it is chosen.
    return markChoices(assetID)
        + QList<Choice>{
            {.title = u"Move Earlier"_s, .action = [=, this] { move(assetID, -1); }, .enabled = ids.indexOf(assetID) > 0},
            {.title = u"Move Later"_s,
                .action = [=, this] { move(assetID, 1); },
                .enabled = ids.indexOf(assetID) < ids.size() - 1},
            {.title = u"Remove Reference"_s, .action = [=, this] { remove(assetID); }}};
}

QVariant ReferenceChips::data(const QModelIndex &index, int role) const
{
    // Keeps a stale or foreign index from reaching past the end of m_chips.
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const Chip &chip = m_chips[index.row()];
    switch (role) {
    case AssetID:
        return chip.assetID;
    case Thumbnail:
        return chip.thumbnail;
    case Title:
        return chip.title;
    case Detail:
        return chip.detail;
    case Marked:
        return chip.marked;
    }
    return {};
}

QHash<int, QByteArray> ReferenceChips::roleNames() const
{
    return {{AssetID, "assetID"}, {Thumbnail, "thumbnail"}, {Title, "title"}, {Detail, "detail"}, {Marked, "marked"}};
}
