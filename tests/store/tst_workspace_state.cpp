/*
 * Checks how the state of the window moves between gallery, search results, lineage and one item
 * at full size, and what it remembers on the way. Opening an item or a lineage sets the mode, the
 * place to return to, the sequence to step through and the selection together, and signals tell of
 * it. Results that arrive later are put into that sequence only where they were awaited. The order
 * of the gallery is the one part kept in the settings, separately for each workspace.
 */
#include "base/settings.h"
#include "store/store_test.h"
#include "store/workspace_state.h"

namespace {

class WorkspaceStateTest : public StoreTest {
protected:
    static WorkspaceMode mode(WorkspaceMode::Kind kind, const QUuid &id = {}) { return {.kind = kind, .id = id}; }
    static bool everything(const QUuid &) { return true; }

    const QUuid a = QUuid::createUuid();
    const QUuid b = QUuid::createUuid();
    const QUuid c = QUuid::createUuid();
    Settings settings{folder.filePath(u"settings"_s)};
    WorkspaceState state{store, settings};
};

} // namespace

TEST_F(WorkspaceStateTest, LeadsBackToWhereFullSizeBegan)
{
    state.openAsset(a, {a, b, c});
    // Opened from another item at full size, so both the place to return to and the sequence stay
    // as the first call set them; the list given here isn't used.
    state.openAsset(QUuid::createUuid(), {b});
    EXPECT_EQ(state.assetReturnMode(), mode(WorkspaceMode::gallery));
    EXPECT_EQ(state.assetSequence(), QList({a, b, c}));

    state.openLineage(b);
    EXPECT_EQ(state.lineageReturnMode(), mode(WorkspaceMode::gallery));
    state.openAsset(b, {});
    EXPECT_EQ(state.assetReturnMode(), mode(WorkspaceMode::lineage, b));
    // Comes from an item that was itself opened from a lineage. The way back leads to the gallery,
    // or the two views would send the user back and forth between them.
    state.openLineage(a);
    EXPECT_EQ(state.lineageReturnMode(), mode(WorkspaceMode::gallery));
    state.setMode(mode(WorkspaceMode::searchResults));
    state.openLineage(a);
    state.openLineage(b);
    EXPECT_EQ(state.lineageReturnMode(), mode(WorkspaceMode::searchResults));
}

TEST_F(WorkspaceStateTest, StepsOverWhatIsNotAvailable)
{
    // A step past either end stays where it is: two from b in a, b, c would leave the list.
    // Unavailable items are passed over, so one back from c reaches a. In the last case the item
    // on show is itself unavailable, and the step leads nowhere.
    const struct {
        QUuid from;
        int offset;
        std::function<bool(const QUuid &)> isAvailable;
        QUuid to;
    } cases[] = {
        {b, 1, everything, c},
        {c, 1, everything, c},
        {a, 2, everything, c},
        {b, 2, everything, b},
        {c, -1, [this](const QUuid &id) { return id != b; }, a},
        {b, -1, [this](const QUuid &id) { return id != b; }, b},
    };
    state.openAsset(a, {a, b, c});
    for (const auto &[from, offset, isAvailable, to] : cases) {
        // Changes only the item on show; the sequence given before the loop stays, as the step
        // needs it.
        state.openAsset(from, {});
        state.stepAsset(offset, isAvailable);
        EXPECT_EQ(state.mode(), mode(WorkspaceMode::asset, to));
        EXPECT_EQ(state.inspectedID(), to);
        EXPECT_EQ(state.selection(), QSet({to}));
    }
}

TEST_F(WorkspaceStateTest, ShowsAResultWhereItWasAwaited)
{
    const QUuid job = QUuid::createUuid();
    const Asset result(std::nullopt, MediaType::video, u"Inbox/a.mp4"_s, QString(), {});
    state.openGeneration(job, -3, {a, b, c});
    // The job is the right one, but the call is turned away, and must then leave the selection
    // alone.
    EXPECT_FALSE(state.finishGeneration(job, 1, result, {result.id}));
    EXPECT_EQ(state.selection(), QSet<QUuid>());

    EXPECT_TRUE(state.finishGeneration(job, 0, result, {result.id, b}));
    EXPECT_EQ(state.mode(), mode(WorkspaceMode::asset, result.id));
    EXPECT_EQ(state.assetReturnMode(), mode(WorkspaceMode::gallery));
    // b was in the sequence and is also among the new items. It is taken out of its old place and
    // put after the result, so that no item comes twice.
    EXPECT_EQ(state.assetSequence(), QList({a, c, result.id, b}));
    EXPECT_EQ(state.autoplayID(), result.id);
}

TEST_F(WorkspaceStateTest, ShowsWhatWasMadeOfAnItemBehindIt)
{
    const Asset result(std::nullopt, MediaType::image, u"Inbox/a.png"_s, QString(), {});
    state.playAsset(b, {a, b, c});
    // b is on show, not a, so what was made of a must not take over the view.
    EXPECT_FALSE(state.finishInPlace(a, result));
    EXPECT_TRUE(state.finishInPlace(b, result));
    EXPECT_EQ(state.mode(), mode(WorkspaceMode::asset, result.id));
    EXPECT_EQ(state.assetSequence(), QList({a, b, result.id, c}));
    EXPECT_EQ(state.autoplayID(), std::nullopt);

    // The result is in the sequence already from the call before. It isn't added a second time, so
    // the length stays 4.
    state.openAsset(a, {});
    EXPECT_TRUE(state.finishInPlace(a, result));
    EXPECT_EQ(state.assetSequence().size(), 4);
}

TEST_F(WorkspaceStateTest, PlaysWhatIsNewWhereItIs)
{
    // Here a stands for a project, and the filter has to move there for the new item to be in
    // view.
    const Asset made(a, MediaType::video, u"made.mp4"_s, {}, {});
    state.playNew(made);
    EXPECT_EQ(state.filter().location, Place(a));
    EXPECT_EQ(state.mode(), mode(WorkspaceMode::asset, made.id));
    EXPECT_EQ(state.autoplayID(), made.id);
}

TEST_F(WorkspaceStateTest, SpeaksOnceAndOnlyOfChanges)
{
    QStringList heard;
    QObject::connect(&state, &WorkspaceState::filterChanged, [&] { heard.append(u"filter"_s); });
    QObject::connect(&state, &WorkspaceState::modeChanged, [&] { heard.append(u"mode"_s); });
    QObject::connect(&state, &WorkspaceState::selectionChanged, [&] {
        heard.append(u"selection"_s);
        // When the selection is told, the mode must already match it, so a listener never sees one
        // half of a change. An item has to be inspected at each such signal here, or the
        // dereference would fail.
        EXPECT_EQ(state.mode(), mode(WorkspaceMode::asset, *state.inspectedID()));
    });
    QObject::connect(&state, &WorkspaceState::used, [&](const QString &event) { heard.append(event); });
    const auto expect = [&](const char *expected) {
        EXPECT_EQ(heard.join(u' ').toStdString(), expected);
        heard.clear();
    };

    state.setFilter({.location = Place::inbox});
    state.select({}, std::nullopt);
    expect("");
    state.openAsset(a, {a});
    expect("view.item mode selection");
    // Going from one item to another tells of the new mode and selection, but doesn't count as
    // another use of the view.
    state.openAsset(b, {a});
    expect("mode selection");
    state.setMode(mode(WorkspaceMode::searchResults));
    expect("view.search mode");
    state.chooseSort(GallerySort::costHigh);
    state.chooseSort(GallerySort::costHigh);
    expect("sort.costhigh filter");
}

TEST_F(WorkspaceStateTest, StartsOverInEveryWorkspaceButForItsOrder)
{
    state.chooseSort(GallerySort::name);
    state.setFilter({.location = Place::trash, .search = u"rome"_s, .sort = GallerySort::name});
    state.openAsset(a, {a});
    open(u"Other"_s);
    EXPECT_EQ(state.filter(), (GalleryFilter{.location = Place::inbox}));
    EXPECT_EQ(state.mode(), mode(WorkspaceMode::gallery));
    EXPECT_TRUE(state.selection().isEmpty());
    // The order chosen here belongs to the other workspace; back in the first one, its own order
    // by name has to return, without the old place or search.
    state.chooseSort(GallerySort::oldest);

    open();
    EXPECT_EQ(state.filter(), (GalleryFilter{.location = Place::inbox, .sort = GallerySort::name}));
    const auto afterRestart = [&] {
        settings.flush();
        // A second state has nothing from the first but the store and the settings, so the order
        // it starts with must be the saved one.
        return WorkspaceState(store, settings).filter().sort;
    };
    EXPECT_EQ(afterRestart(), GallerySort::name);
    state.chooseSort(GallerySort::newest);
    EXPECT_EQ(afterRestart(), GallerySort::newest);
}
