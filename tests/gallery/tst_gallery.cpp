/*
 * Drives the gallery model, its selection and the month's spend through edits of a small library,
 * and compares the outcome with literal text or with a query made afresh. Edits go to the store
 * and filters to the shared state; the model hears of both by itself, so no test asks it to
 * refresh. Tests that search or sort by name call prepare first, which lets the worker threads
 * finish the texts. As each added item is a day older than the one before, newest first is the
 * order of adding.
 */
#include "gallery/gallery_selection.h"
#include "gallery/gallery_test.h"
#include "store/month_spend.h"

#include <QAbstractItemModelTester>
#include <QRandomGenerator>
#include <QSemaphore>

// Five items differ in just enough fields for each filter to pick out its own subset. Each case
// replaces the whole filter, so none depends on the one before it.
TEST_F(GalleryTest, ShowsWhatTheFilterAsksFor)
{
    const Project *rome = insert(Project(u"Römische Ferien"_s, u"Rome"_s));
    const QUuid cafe = add(u"a.png"_s, [&](Asset &asset) {
        asset.projectID = rome->id;
        asset.width = 300;
        asset.height = 200;
        asset.rating = 3;
        asset.statusRaw = u"final"_s;
    });
    addGeneration(cafe, u"fal-ai/FLUX/schnell"_s, u"Un CAFÉ la nuit"_s);
    const QUuid clip = add(u"Shot10.mp4"_s, [](Asset &asset) {
        asset.mediaType = u"video"_s;
        asset.favorite = true;
        asset.width = 200;
        asset.height = 300;
        asset.rating = 5;
    });
    // The only cost that is set. Both cost orders therefore put Shot10 first: items without a cost
    // come last whichever way the order runs, newest first among themselves.
    store.library()->edit([&](Edit &edit) { edit.set(addGeneration(clip, u"fal-ai/kling"_s), &Generation::estimatedCost, 0.4); });
    add(u"shot2.wav"_s, [](Asset &asset) {
        asset.mediaType = u"audio"_s;
        asset.notes = u"for the café\nscene"_s;
        asset.rating = 3;
    });
    // Created over a year ago but imported just now, so the case with 7 days shows that the limit
    // goes by creation: this item is left out.
    add(u"old.png"_s, [](Asset &asset) {
        asset.createdAt = asset.createdAt + -365 * 86'400.;
        asset.importedAt = Date::now();
        asset.width = asset.height = 100;
        asset.originalFilename = u"IMG_0001.JPG"_s;
    });
    add(u"gone.png"_s, [&](Asset &asset) {
        asset.projectID = rome->id;
        asset.deletedAt = Date::now();
        asset.favorite = true;
    });
    prepare();

    const Date now = Date::now();
    const auto place = [](const char *location) { return GalleryFilter{.location = Place::fromText(QLatin1String(location))}; };
    const auto search = [](const char *text) { return GalleryFilter{.search = QString::fromUtf8(text)}; };
    const auto sorted = [](GallerySort sort) { return GalleryFilter{.sort = sort}; };
    // Some results are easy to misread. A project id that does not exist shows all items rather
    // than none. An item without a size, like shot2, counts as square. The interval includes its
    // end, where the clip lies exactly. Search ignores case and accents, leaves out the folder,
    // and takes a blank as text to find. Equal ratings fall back to newest first. By name, shot2
    // comes before Shot10 because numbers compare by value, and a.png comes last, so the file name
    // alone does not decide.
    const struct {
        GalleryFilter filter;
        const char *shown;
    } cases[] = {
        {place("all"), "a Shot10 shot2 old"},
        {place("inbox"), "Shot10 shot2 old"},
        {place("recent"), "a Shot10 shot2 old"},
        {place("favorites"), "Shot10"},
        {place("trash"), "gone"},
        {{.location = rome->id}, "a"},
        {place("00000000-0000-0000-0000-000000000001"), "a Shot10 shot2 old"},
        {{.location = Place::trash, .status = u"final"_s}, ""},
        {{.location = Place::recent, .days = 7}, "a Shot10 shot2"},

        {{.type = u"visual"_s}, "a Shot10 old"},
        {{.type = u"audio"_s}, "shot2"},
        {{.model = u"Flux"_s}, "a"},
        {{.provider = u"fal.ai"_s}, "a Shot10"},
        {{.provider = u"FAL.ai"_s}, ""},
        {{.status = u"final"_s}, "a"},
        {{.orientation = u"portrait"_s}, "Shot10"},
        {{.orientation = u"landscape"_s}, "a"},
        {{.orientation = u"square"_s}, "shot2 old"},
        {{.minimumRating = 4}, "Shot10"},
        {{.favoritesOnly = true}, "Shot10"},
        {{.generatedInterval = DateInterval{now + -3 * 86'400., asset(clip).createdAt}}, "Shot10"},

        {search("cafe"), "a shot2"},
        {search("CAFÉ LA"), "a"},
        {search("café\nscene"), "shot2"},
        {search("img_0001"), "old"},
        {search("inbox"), ""},
        {search("schnell"), "a"},
        {search("fal.ai"), "a Shot10"},
        {search("romische"), "a"},
        {search(" "), "a shot2"},

        {sorted(GallerySort::oldest), "old shot2 Shot10 a"},
        {sorted(GallerySort::rating), "Shot10 a shot2 old"},
        {sorted(GallerySort::name), "old shot2 Shot10 a"},
        {sorted(GallerySort::costHigh), "Shot10 a shot2 old"},
        {sorted(GallerySort::costLow), "Shot10 a shot2 old"},
    };
    for (const auto &[filter, expected] : cases) {
        state.setFilter(filter);
        EXPECT_EQ(shown(), expected) << qPrintable(filter.location.text() + u' ' + filter.search) << " " << int(filter.sort);
    }
}

// The item itself is never edited after it is added. Renaming its project or adding its model to
// the catalog has to bring it into the results under a filter that is already set.
TEST_F(GalleryTest, FindsModelsAndProjectsByTheNamesThatPeopleRead)
{
    const Project *project = insert(Project(u"Rome"_s, u"Rome"_s));
    addGeneration(add(u"a.png"_s, [&](Asset &asset) { asset.projectID = project->id; }), u"fal-ai/new"_s);
    prepare();

    state.setFilter({.search = u"paris"_s});
    EXPECT_EQ(shown(), "");
    store.library()->edit([&](Edit &edit) { edit.set(project, &Project::name, u"Paris"_s); });
    EXPECT_EQ(shown(), "a");

    state.setFilter({.search = u"nano dream"_s});
    EXPECT_EQ(shown(), "");
    FalModel model;
    model.id = u"fal-ai/new"_s;
    model.name = u"Nano Dream"_s;
    catalog.add(model);
    EXPECT_EQ(shown(), "a");
}

// The dates of the fixture go on falling across workspaces, so c.png is older than a.png and
// follows it.
TEST_F(GalleryTest, ShowsTheWorkspaceThatIsOpen)
{
    add(u"a.png"_s);
    open(u"Other"_s);
    EXPECT_EQ(shown(), "");
    add(u"b.png"_s);
    EXPECT_EQ(shown(), "b");
    open();
    EXPECT_EQ(shown(), "a");
    add(u"c.png"_s);
    EXPECT_EQ(shown(), "a c");
}

// Until the texts are ready, a new model leaves the search unapplied: it shows both items although
// only one matches, and still takes in a third.
TEST_F(GalleryTest, GoesOnShowingItemsUntilItCanSearch)
{
    add(u"b.png"_s);
    add(u"a.png"_s);
    // No worker is free to prepare the texts.
    QThreadPool &workers = *QThreadPool::globalInstance();
    QSemaphore gate;
    // One job for each worker, all held at the gate, so whatever the new model queues has to wait
    // behind them.
    for (int i = 0; i < workers.maxThreadCount(); ++i)
        workers.start([&] { gate.acquire(); });
    GalleryModel fresh(store, state, catalog);
    EXPECT_EQ(fresh.count(), 2);
    state.setFilter({.search = u"a.png"_s, .sort = GallerySort::name});
    EXPECT_EQ(fresh.count(), 2);
    add(u"A.png"_s);
    EXPECT_EQ(fresh.count(), 3);

    // The jobs use the gate by reference, so they have to end before it goes out of scope; prepare
    // waits for that. The checks above are EXPECT for the same reason, as an ASSERT would leave
    // the test with workers still waiting.
    gate.release(workers.maxThreadCount());
    prepare();
    EXPECT_EQ(fresh.ids(), gallery.ids());
    // The search ignores case, so both match and their names tie. The newer a.png goes first.
    EXPECT_EQ(shown(), "a A");
}

namespace {

// What a view knows of the gallery if it hears only the model's signals.
struct Follower {
    explicit Follower(const GalleryModel &model)
    {
        const auto read = [this, &model] { ids = model.ids(); };
        QObject::connect(&model, &GalleryModel::modelReset, &context, [this, read] {
            ++resets;
            read();
        });
        QObject::connect(&model, &GalleryModel::rowsRemoved, &context, [this](const QModelIndex &, int first, int last) {
            ++changes;
            ids.remove(first, last - first + 1);
        });
        // The model already holds the new rows when this signal comes, so their ids can be read
        // from it. Going upwards keeps each insert position valid.
        QObject::connect(&model, &GalleryModel::rowsInserted, &context, [this, &model](const QModelIndex &, int first, int last) {
            ++changes;
            for (int row = first; row <= last; ++row)
                ids.insert(row, model.at(row).id);
        });
        // Qt gives the target as a row counted before the move. Moving row 1 to 4 therefore ends
        // at 3, once the row itself is taken out, while a move upwards ends where it says. The end
        // of the moved range is ignored, so this follows only moves of a single row.
        QObject::connect(
            &model, &GalleryModel::rowsMoved, &context, [this](const QModelIndex &, int from, int, const QModelIndex &, int to) {
                ++changes;
                ids.move(from, from < to ? to - 1 : to);
            });
        read();
    }

    // The connections end with this object, so the model may outlive its follower.
    QObject context;
    QList<QUuid> ids;
    int resets = 0;
    int changes = 0;
};

} // namespace

// Makes 600 random edits and checks after each that the signals alone lead to the model's order.
// From step 10 on it also checks that the model, which updates in steps, agrees with a query run
// from nothing on the same tables.
TEST_F(GalleryTest, FollowsEveryEditLikeAFreshQuery)
{
    QAbstractItemModelTester tester(&gallery, QAbstractItemModelTester::FailureReportingMode::Fatal);
    Follower follower(gallery);
    // The fixed seed makes a failure repeatable, and the step in the message tells where it
    // happened.
    QRandomGenerator random(7);
    const auto pick = [&](const auto &rows) { return rows.at(random.bounded(int(rows.size()))); };
    const QStringList words{u"rome 2"_s, u"Rome 10"_s, u"café"_s, u"night"_s};
    // All is listed twice, so that half of the picks show everything outside the trash.
    const QStringList places{u"all"_s, u"all"_s, u"inbox"_s, u"favorites"_s};
    for (int i = 0; i < 3; ++i)
        insert(Project(pick(words), QString::number(i)));
    const Tables &tables = store.tables();

    const auto change = [&](Edit &edit) {
        const Rows<Asset> &assets = tables.assets.rows();
        // Below 20 assets it only adds. After that 2 of the 11 actions add one, and the other nine
        // change or remove something.
        const int action = assets.size() < 20 ? 0 : random.bounded(11);
        if (action < 2) {
            Asset asset(std::nullopt, MediaType::image, u"Inbox/"_s + pick(words), QString(), {});
            // Only 20 different dates exist, so ties are common and the order among equals is
            // tested, too.
            asset.createdAt = {double(random.bounded(20))};
            Generation generation;
            generation.id = QUuid::createUuid();
            generation.assetID = asset.id;
            generation.prompt = random.bounded(2) ? pick(words) : QString();
            generation.model = pick(words);
            // The generation goes in ahead of the asset that it belongs to, so the gallery must
            // not rely on the order within one edit.
            if (random.bounded(2))
                edit.insert(generation);
            edit.insert(asset);
            return;
        }
        const Asset *asset = pick(assets);
        const Generation *generation = tables.generationIndex.first(asset->id);
        switch (action) {
        case 2:
            return edit.set(asset, &Asset::rating, random.bounded(6));
        case 3:
            return edit.set(asset, &Asset::favorite, !asset->favorite);
        case 4:
            return edit.set(asset, &Asset::deletedAt, asset->deletedAt ? std::nullopt : std::optional(Date::now()));
        case 5:
            return edit.set(
                asset, &Asset::projectID, random.bounded(2) ? std::nullopt : std::optional(pick(tables.projects.rows())->id));
        case 6:
            return edit.set(asset, &Asset::localFilePath, u"Inbox/"_s + pick(words));
        case 7:
            if (generation)
                edit.set(generation, &Generation::prompt, pick(words));
            return;
        case 8:
            if (generation)
                edit.remove(generation);
            return;
        case 9:
            return edit.remove(asset);
        case 10:
            return edit.set(asset, &Asset::createdAt, {double(random.bounded(20))});
        }
    };

    for (int step = 0; step < 600; ++step) {
        // A new filter every 20 steps makes 30 in all. The search is cut to three letters, such as
        // rom or caf, so that it matches several words.
        if (step % 20 == 0) {
            GalleryFilter filter{
                .location = Place::fromText(pick(places)), .search = random.bounded(2) ? pick(words).left(3) : QString()};
            filter.sort = GallerySort(random.bounded(6));
            state.setFilter(filter);
        }
        store.library()->edit([&](Edit &edit) {
            // One to five changes share an edit, so the same item may be added, changed and
            // removed before the gallery hears of it.
            for (int changes = 1 + random.bounded(5); changes > 0; --changes)
                change(edit);
        });

        ASSERT_EQ(follower.ids, gallery.ids()) << step;
        if (step < 10) // while texts are being prepared
            continue;
        prepare();
        // The reference result: new rows built from the tables, with their texts finished before
        // the query reads them.
        GalleryRows rows(tables);
        rows.preparation().waitForFinished();
        rows.finishPreparation();
        QList<QUuid> expected;
        for (int index : GalleryQuery(state.filter(), rows, catalog).rows())
            expected.append(rows[index].id);
        ASSERT_EQ(gallery.ids(), expected) << step;
        // The lookup from id to row has to be kept in step with each insert, move and removal.
        for (int row = 0; row < gallery.count(); ++row)
            ASSERT_EQ(gallery.rowOf(gallery.at(row).id), row);
        // The counts of a project leave out the trash but do not depend on the filter.
        for (const Project *project : tables.projects.rows()) {
            const auto isActive = [&](const Asset *asset) { return asset->projectID == project->id && !asset->deletedAt; };
            const Rows<Asset> &assets = tables.assets.rows();
            ASSERT_EQ(gallery.activeAssetCount(project->id), std::count_if(assets.begin(), assets.end(), isActive));
        }
    }
}

// The number of signals is what counts here. Adjacent rows have to arrive as one change, and many
// scattered ones as a single reset.
TEST_F(GalleryTest, TellsOfManyChangesInOneGo)
{
    state.setFilter({});
    Follower follower(gallery);
    const Tables &tables = store.tables();
    store.library()->edit([](Edit &edit) {
        for (int i = 0; i < 1'200; ++i)
            edit.insert(Asset(std::nullopt, MediaType::image, u"Inbox/%1.png"_s.arg(i), QString(), {}));
    });
    EXPECT_EQ(follower.changes, 1);
    EXPECT_EQ(follower.resets, 0);

    const auto trashEvery = [&](int distance) {
        store.library()->edit([&](Edit &edit) {
            // This is a copy of the list, so that the indices keep their meaning while the edit
            // changes rows.
            const Rows<Asset> assets = tables.assets.rows();
            for (int i = 0; i < assets.size(); i += distance)
                edit.set(assets.at(i), &Asset::deletedAt, Date::now());
        });
    };
    // Every second of 1,200 rows goes, which would take 600 separate removals. The model resets
    // once instead, and the count of changes stays at 1.
    trashEvery(2);
    EXPECT_EQ(follower.changes, 1);
    EXPECT_EQ(follower.resets, 1);
    EXPECT_EQ(follower.ids, gallery.ids());
    EXPECT_EQ(gallery.count(), 600);
    // The 600 rows that are left lie next to each other, so they go as one removal and without
    // another reset.
    trashEvery(1);
    EXPECT_EQ(follower.changes, 2);
    EXPECT_EQ(follower.resets, 1);
    EXPECT_EQ(gallery.count(), 0);
}

TEST_F(GalleryTest, HasTheSelectionFollowItsItems)
{
    GalleryCells cells(gallery, store, state);
    GallerySelection selection(cells, state);
    QMap<QString, QUuid> ids;
    for (const QChar letter : u"ABCDE"_s)
        ids.insert(letter, add(QString(letter) + u".png"_s));
    // Gives the selected letters in the order of the gallery, then a slash and the inspected item:
    // ACD/A means three selected with A in the inspector.
    const auto selected = [&] {
        QString letters;
        for (int row = 0; row < gallery.count(); ++row) {
            if (gallery.data(gallery.index(row), GalleryModel::Selected).toBool())
                letters += gallery.asset(row)->filename().at(0);
        }
        // Then the one that the inspector shows.
        const auto inspected = state.inspectedID();
        return (letters + u'/' + (inspected ? ids.key(*inspected) : QString())).toStdString();
    };

    // Each click builds on the one before. Shift with nothing selected takes just the item; after
    // A, Shift on D takes the range. Shift on B, which is already selected, drops it, and the
    // inspector goes to A. With Control held as well, E joins while B stays out. Alt acts like a
    // plain click, and Control on the only selected item leaves nothing.
    const struct {
        const char *item;
        Qt::KeyboardModifiers modifiers;
        const char *selected;
    } clicks[] = {
        {"D", Qt::ShiftModifier, "D/D"},
        {"A", Qt::NoModifier, "A/A"},
        {"D", Qt::ShiftModifier, "ABCD/D"},
        {"B", Qt::ShiftModifier, "ACD/A"},
        {"E", Qt::ControlModifier | Qt::ShiftModifier, "ACDE/E"},
        {"C", Qt::AltModifier, "C/C"},
        {"C", Qt::ControlModifier, "/"},
    };
    for (const auto &[item, modifiers, expected] : clicks) {
        selection.select(ids.value(QString::fromLatin1(item)), modifiers);
        EXPECT_EQ(selected(), expected) << item;
    }

    // With nothing selected, a step back starts at the last item. A step that would leave the list
    // does nothing: from B in row 1, three back would be row -2, so B stays rather than A being
    // taken.
    const struct {
        int offset;
        const char *selected;
    } steps[] = {{-1, "E/E"}, {1, "E/E"}, {-3, "B/B"}, {-3, "B/B"}, {1, "C/C"}};
    for (const auto &[offset, expected] : steps) {
        selection.step(offset);
        EXPECT_EQ(selected(), expected) << offset;
    }
    EXPECT_EQ(gallery.focusedRow(), 2);
    selection.selectAll();
    EXPECT_EQ(selected(), "ABCDE/C");

    // Items that leave the gallery leave the selection, too; the others keep theirs wherever they go.
    state.setFilter({.location = state.filter().location, .sort = GallerySort::oldest});
    EXPECT_EQ(selected(), "EDCBA/C");
    // C is the focused item, so its removal also leaves the gallery without a focused row.
    store.library()->edit([&](Edit &edit) {
        for (const char *letter : {"A", "C", "E"})
            edit.set(&asset(ids.value(QString::fromLatin1(letter))), &Asset::deletedAt, Date::now());
    });
    EXPECT_EQ(state.selection(), QSet({ids.value(u"B"_s), ids.value(u"D"_s)}));
    EXPECT_EQ(gallery.focusedRow(), -1);
    // Neither B nor D is a favorite, yet both stay selected: in another mode the gallery's filter
    // does not trim the selection.
    state.setMode({.kind = WorkspaceMode::contactSheets});
    state.setFilter({.location = Place::favorites});
    EXPECT_EQ(state.selection().size(), 2);

    // Only whole tiles count, as 1000 / 210 is 4.76 and gives 4. A width below one tile still
    // gives one column, never zero.
    EXPECT_EQ(GallerySelection::columns(1000, 210), 4);
    EXPECT_EQ(GallerySelection::columns(1000, 310), 3);
    EXPECT_EQ(GallerySelection::columns(100, 210), 1);
}

TEST_F(GalleryTest, OffersChoicesThatItsFilterUnderstands)
{
    GalleryFilter filter;
    for (const FilterRow &row : filterRows()) {
        // The first choice of each row has to be the value of an empty filter, so that picking it
        // turns the row off.
        EXPECT_EQ(row.value(filter), row.choices.first().value) << qPrintable(row.title);
        for (const FilterRow::Choice &choice : row.choices) {
            row.choose(filter, choice.value);
            EXPECT_EQ(row.value(filter), choice.value);
        }
    }
    // The loop leaves each row at its last choice, so this also pins which fields the rows write.
    // A new row or a new last choice has to be added here.
    EXPECT_EQ(filter,
        (GalleryFilter{
            .type = u"audio"_s, .status = u"rejected"_s, .orientation = u"square"_s, .days = 365, .minimumRating = 5}));
    filter.location = Place::inbox;
    filter.sort = GallerySort::name;
    // Clearing keeps the place and the order, and drops the rest.
    EXPECT_EQ(filter.cleared(), (GalleryFilter{.location = Place::inbox, .sort = GallerySort::name}));
}

// The clip has no generation of its own, so source and cost have to come through the relationship,
// which runs from the sound to the clip.
TEST_F(GalleryTest, AClipWithALaidSoundTellsOfThatSound)
{
    const QUuid clip = add(u"walk.mp4"_s, [](Asset &asset) { asset.mediaType = u"video"_s; });
    const QUuid sound = add(u"steps.mp3"_s);
    const Generation *generation = addGeneration(sound, u"some/model"_s);
    insert(AssetRelationship(sound, clip, RelationshipType::soundFrom));
    store.library()->edit([&](Edit &edit) { edit.set(generation, &Generation::estimatedCost, 0.4); });
    gallery.setOwnKeyAllowed(true);
    const auto text = [&](int role) { return gallery.data(gallery.index(gallery.rowOf(clip)), role).toString(); };

    EXPECT_EQ(text(GalleryModel::Source), catalog.displayName(u"some/model"_s));
    EXPECT_EQ(text(GalleryModel::Cost), generation->costBrief(true));
    EXPECT_EQ(text(GalleryModel::CostLabel), u"Its sound cost "_s + generation->costBrief(true));
}

TEST_F(GalleryTest, CountsWhatTheMonthHasCost)
{
    const QDate today = QDate::currentDate();
    // Midnight local time on the first day, the earliest moment that still counts. The payment one
    // second before it is left out.
    const Date month = Date::from(QDate(today.year(), today.month(), 1).startOfDay());
    MonthSpend spend(store);
    // Returns the total after the payment, so each check below includes the earlier ones. Copies
    // and unknown costs add nothing: 0.25 stays until 0.5 makes it 0.75.
    const auto pay = [&](Date createdAt, std::optional<double> cost, bool copied = false) {
        store.library()->edit([&](Edit &edit) {
            const Generation *generation = addGeneration(add(u"a.png"_s), QString());
            edit.set(generation, &Generation::createdAt, createdAt);
            edit.set(generation, &Generation::estimatedCost, cost);
            if (copied)
                edit.set(generation, &Generation::copiedFromAssetID, generation->assetID);
        });
        return spend.usd();
    };
    EXPECT_EQ(pay(month, 0.25), 0.25);
    EXPECT_EQ(pay(month + -1, 10), 0.25);
    EXPECT_EQ(pay(month, 10, true), 0.25);
    EXPECT_EQ(pay(month, std::nullopt), 0.25);
    EXPECT_EQ(pay(Date::now(), 0.5), 0.75);
    const QUuid saved = store.tables().generations.rows().last()->jobID;
    // Only the first charge adds to the total: 0.75 + 1 = 1.75. The others are from last month, in
    // credits without a sum in dollars, or carry the job id of a generation that is in the store
    // already.
    store.extraCharges().add({{.usd = 1}, {.date = month + -1, .usd = 10}, {.credits = 10}, {.id = saved, .usd = 10}});
    EXPECT_EQ(spend.usd(), 1.75);
}

// The angle is read from the shot field of the generation's parameters, and takes the place of the
// prompt in the title.
TEST_F(GalleryTest, AShotWithoutAPromptIsCalledByItsAngle)
{
    store.library()->edit([&](Edit &edit) {
        edit.set(addGeneration(add(u"a.png"_s), QString("")), &Generation::parametersJSON, QString(R"({"shot":"Back"})"));
    });
    EXPECT_EQ(gallery.index(0).data(GalleryModel::Title).toString(), "Shot Set · Back");
}
