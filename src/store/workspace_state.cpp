/*
 * Keeps the window's place, mode, ways back and selection in one set of values, and tells
 * listeners what has changed. Operations hand a function to change(), which applies it to a copy
 * of the values; assign() then stores that copy at once and emits the signals for the parts that
 * differ. The static helpers work on such a copy too, so they can be combined within one operation
 * without a signal in between. A change of workspace goes the same way, with fresh values.
 */
#include "store/workspace_state.h"

#include "base/text.h"
#include "store/library_store.h"

#include <algorithm>

// In the order of WorkspaceMode::Kind.
static constexpr struct {
    const char *title;
    // Goes into the usage events after "view.", so opening an asset at full size sends
    // "view.item".
    const char *tag;
} modes[] = {{"Contact Sheet", "contact-sheet"}, {"Sequence", "sequence"}, {"Asset Detail", "item"}, {"Generation", "generation"},
    {"Lineage", "lineage"}, {"References", "references"}, {"Global References", "global-references"}, {"Gallery", "gallery"},
    {"Contact Sheets", "contact-sheets"}, {"Sequences", "sequences"}, {"Search Results", "search"}, {"History", "history"},
    {"Cost Report", "costs"}};
// Catches a kind without a row: costs is 12, so 13 rows are needed. It doesn't check their order.
static_assert(std::size(modes) == WorkspaceMode::costs + 1);

QString WorkspaceMode::title() const
{
    return QString::fromLatin1(modes[kind].title);
}

QString WorkspaceMode::tag() const
{
    return QString::fromLatin1(modes[kind].tag);
}

WorkspaceState::WorkspaceState(LibraryStore &store, Settings &settings)
    : m_store(store)
    , m_settings(settings)
{
    // Everything but the sort falls back to the defaults of Values, so the window is in the
    // gallery at the inbox. Going through assign() tells listeners of whatever that changes.
    const auto start = [this] {
        Values values;
        values.filter.sort = keptSort(m_settings, m_store.workspacePath());
        assign(values);
    };
    connect(&store, &LibraryStore::workspaceChanged, this, start);
    start();
}

// Stores the new values before the first signal and compares against the old ones up front. A
// listener therefore finds all getters up to date, and if it starts another operation, that
// doesn't disturb the comparisons made here. A change of arrived alone emits nothing.
void WorkspaceState::assign(const Values &values)
{
    const Values before = std::exchange(m_values, values);
    const bool filter = before.filter != values.filter;
    const bool mode = before.mode != values.mode || before.assetReturnMode != values.assetReturnMode
        || before.lineageReturnMode != values.lineageReturnMode || before.assetSequence != values.assetSequence
        || before.autoplayID != values.autoplayID;
    const bool selection = before.selection != values.selection || before.inspectedID != values.inspectedID;
    const GallerySort sort = values.filter.sort;
    const QString tag = values.mode.tag();

    // Compares tags and not whole modes: stepping from one asset to the next emits modeChanged(),
    // but doesn't count as another view.
    if (tag != before.mode.tag())
        Q_EMIT used(u"view."_s + tag);
    if (sort != before.filter.sort)
        Q_EMIT used(u"sort."_s + rawText(sort).toLower());
    if (filter)
        Q_EMIT filterChanged();
    if (mode)
        Q_EMIT modeChanged();
    if (selection)
        Q_EMIT selectionChanged();
}

// m_values stays untouched until assign(), so the function may still read the old state through
// the getters while it edits the copy.
template<class Change>
void WorkspaceState::change(Change change)
{
    Values values = m_values;
    change(values);
    assign(values);
}

void WorkspaceState::setFilter(const GalleryFilter &filter)
{
    change([&](Values &values) { values.filter = filter; });
}

// Unlike setFilter(), which changes the sort only for now, this also stores it under the
// workspace's path, where the next start finds it.
void WorkspaceState::chooseSort(GallerySort sort)
{
    keepSort(m_settings, m_store.workspacePath(), sort);
    change([&](Values &values) { values.filter.sort = sort; });
}

void WorkspaceState::setMode(const WorkspaceMode &mode)
{
    change([&](Values &values) { values.mode = mode; });
}

void WorkspaceState::select(const QSet<QUuid> &selection, std::optional<QUuid> inspectedID)
{
    change([&](Values &values) {
        values.selection = selection;
        values.inspectedID = inspectedID;
        values.arrived = false;
    });
}

void WorkspaceState::selectArrived(const QSet<QUuid> &selection, const QUuid &inspectedID)
{
    change([&](Values &values) {
        values.selection = selection;
        values.inspectedID = inspectedID;
        values.arrived = true;
    });
}

// A chain of full-size views leads back to where it began, and goes on stepping through the first sequence.
void WorkspaceState::enterFullSize(Values &values, const QList<QUuid> &sequence)
{
    // From a contact sheet to an asset and on to a generation, the return mode stays the contact
    // sheet, and the sequence given with the second step is ignored.
    if (values.mode.isFullSize())
        return;
    values.assetReturnMode = values.mode;
    values.assetSequence = sequence;
}

// Leaves the sequence, the return mode and autoplayID to its callers.
void WorkspaceState::showAsset(Values &values, const QUuid &id)
{
    values.selection = {id};
    values.inspectedID = id;
    values.arrived = false;
    // Fields not named here get their defaults. finishInPlace() compares whole modes and relies on
    // that.
    values.mode = {.kind = WorkspaceMode::asset, .id = id};
}

void WorkspaceState::showResult(Values &values, const Asset &result)
{
    values.autoplayID.reset();
    if (result.mediaType == rawText(MediaType::video))
        values.autoplayID = result.id;
    showAsset(values, result.id);
    // Has to follow showAsset(), which clears it.
    values.arrived = true;
}

void WorkspaceState::openAsset(const QUuid &id, const QList<QUuid> &sequence)
{
    change([&](Values &values) {
        enterFullSize(values, sequence);
        showAsset(values, id);
    });
}

void WorkspaceState::playAsset(const QUuid &id, const QList<QUuid> &sequence)
{
    change([&](Values &values) {
        values.autoplayID = id;
        enterFullSize(values, sequence);
        showAsset(values, id);
    });
}

void WorkspaceState::showAlone(Values &values, const Asset &asset)
{
    values.filter.location = asset.projectID ? Place(*asset.projectID) : Place::inbox;
    enterFullSize(values, {asset.id});
    showAsset(values, asset.id);
}

void WorkspaceState::openAlone(const Asset &asset)
{
    change([&](Values &values) { showAlone(values, asset); });
}

void WorkspaceState::playNew(const Asset &made)
{
    change([&](Values &values) {
        values.autoplayID = made.id;
        showAlone(values, made);
    });
}

void WorkspaceState::openGeneration(const QUuid &jobID, int outputIndex, const QList<QUuid> &sequence)
{
    change([&](Values &values) {
        enterFullSize(values, sequence);
        values.selection.clear();
        values.inspectedID.reset();
        values.arrived = false;
        values.autoplayID.reset();
        // An index of -1 is stored as 0. finishGeneration() compares with the stored index, so it
        // must be given 0 then.
        values.mode = {.kind = WorkspaceMode::generation, .id = jobID, .outputIndex = std::max(outputIndex, 0)};
    });
}

bool WorkspaceState::finishGeneration(const QUuid &jobID, int outputIndex, const Asset &result, const QList<QUuid> &siblings)
{
    if (mode() != WorkspaceMode{.kind = WorkspaceMode::generation, .id = jobID, .outputIndex = outputIndex})
        return false;
    change([&](Values &values) {
        // Siblings already in the sequence move to its end, so that none is there twice: a, s1, b
        // with the siblings s1, s2 becomes a, b, s1, s2.
        values.assetSequence.removeIf([&](const QUuid &id) { return siblings.contains(id); });
        values.assetSequence += siblings;
        showResult(values, result);
    });
    return true;
}

bool WorkspaceState::finishInPlace(const QUuid &sourceID, const Asset &result)
{
    if (mode() != WorkspaceMode{.kind = WorkspaceMode::asset, .id = sourceID})
        return false;
    change([&](Values &values) {
        // With a, b, c and the source b, the result r makes it a, b, r, c. If the source isn't in
        // the sequence, the result is shown but not inserted.
        const qsizetype at = values.assetSequence.indexOf(sourceID);
        if (at >= 0 && !values.assetSequence.contains(result.id))
            values.assetSequence.insert(at + 1, result.id);
        showResult(values, result);
    });
    return true;
}

// Counts only available items. In a, b, c, d without b, two steps from a pass over b, count c and
// end at d. Two steps from c run past the end, and then the window stays at c instead of going as
// far as it can. Nothing happens either if the inspected item is missing from the sequence or
// unavailable itself.
void WorkspaceState::stepAsset(int offset, const std::function<bool(const QUuid &)> &isAvailable)
{
    const QList<QUuid> &sequence = assetSequence();
    qsizetype at = inspectedID() ? sequence.indexOf(*inspectedID()) : -1;
    if (at < 0 || !isAvailable(sequence.at(at)))
        return;
    const int direction = offset < 0 ? -1 : 1;
    for (int left = std::abs(offset); left > 0; --left) {
        // The bounds are tested before isAvailable() is asked, as at() must not be called outside
        // the list.
        do
            at += direction;
        while (at >= 0 && at < sequence.size() && !isAvailable(sequence.at(at)));
        if (at < 0 || at >= sequence.size())
            return;
    }
    // The sequence refers into m_values, which is still unchanged while showAsset() reads the id.
    change([&](Values &values) { showAsset(values, sequence.at(at)); });
}

void WorkspaceState::openLineage(const QUuid &id)
{
    change([&](Values &values) {
        // Closing it leads to where closing the full-size view would have led.
        const WorkspaceMode from = values.mode.kind == WorkspaceMode::asset ? values.assetReturnMode : values.mode;
        // From a lineage to an asset and on to another lineage, the first way back is kept.
        // Otherwise closing a lineage would only lead to a lineage again.
        if (from.kind != WorkspaceMode::lineage)
            values.lineageReturnMode = from;
        values.mode = {.kind = WorkspaceMode::lineage, .id = id};
    });
}

void WorkspaceState::openSequence(const ClipSequence &sequence)
{
    change([&](Values &values) {
        values.filter.location = sequence.projectID ? Place(*sequence.projectID) : Place::inbox;
        values.selection.clear();
        values.inspectedID.reset();
        values.arrived = false;
        values.mode = {.kind = WorkspaceMode::sequence, .id = sequence.id};
    });
}

void WorkspaceState::openContactSheet(const ContactSheetSource &source)
{
    change([&](Values &values) {
        // The place is stored with the mode, so it stays known when the filter's location changes
        // later.
        values.mode = {.kind = WorkspaceMode::contactSheet, .sheet = source, .sheetPlace = values.filter.location};
    });
}

bool WorkspaceState::viewingContactAsset() const
{
    // The return mode keeps its last value after the full-size view has closed, so it means
    // something only together with the current mode.
    return mode().kind == WorkspaceMode::asset && assetReturnMode().kind == WorkspaceMode::contactSheet;
}
