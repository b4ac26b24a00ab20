#include "gallery/gallery_selection.h"
#include "gallery/gallery_test.h"
#include "store/month_spend.h"

#include <QAbstractItemModelTester>
#include <QRandomGenerator>
#include <QSemaphore>

TEST_F(GalleryTest, ShowsWhatTheFilterAsksFor)
{
    const Project *rome = insert(Project(QStringLiteral("Römische Ferien"), QStringLiteral("Rome")));
    const QUuid cafe = add(QStringLiteral("a.png"), [&](Asset &asset) {
        asset.projectID = rome->id;
        asset.width = 300;
        asset.height = 200;
        asset.rating = 3;
        asset.statusRaw = QStringLiteral("final");
    });
    addGeneration(cafe, QStringLiteral("fal-ai/FLUX/schnell"), QStringLiteral("Un CAFÉ la nuit"));
    const QUuid clip = add(QStringLiteral("Shot10.mp4"), [](Asset &asset) {
        asset.mediaType = QStringLiteral("video");
        asset.favorite = true;
        asset.width = 200;
        asset.height = 300;
        asset.rating = 5;
    });
    store.library()->edit(
        [&](Edit &edit) { edit.set(addGeneration(clip, QStringLiteral("fal-ai/kling")), &Generation::estimatedCost, 0.4); });
    add(QStringLiteral("shot2.wav"), [](Asset &asset) {
        asset.mediaType = QStringLiteral("audio");
        asset.notes = QStringLiteral("for the café\nscene");
        asset.rating = 3;
    });
    add(QStringLiteral("old.png"), [](Asset &asset) {
        asset.createdAt = asset.createdAt + -365 * 86'400.;
        asset.importedAt = Date::now();
        asset.width = asset.height = 100;
        asset.originalFilename = QStringLiteral("IMG_0001.JPG");
    });
    add(QStringLiteral("gone.png"), [&](Asset &asset) {
        asset.projectID = rome->id;
        asset.deletedAt = Date::now();
        asset.favorite = true;
    });
    prepare();

    const Date now = Date::now();
    const auto place = [](const char *location) { return GalleryFilter{.location = Place::fromText(QLatin1String(location))}; };
    const auto search = [](const char *text) { return GalleryFilter{.search = QString::fromUtf8(text)}; };
    const auto sorted = [](GallerySort sort) { return GalleryFilter{.sort = sort}; };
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
        {{.location = Place::trash, .status = QStringLiteral("final")}, ""},
        {{.location = Place::recent, .days = 7}, "a Shot10 shot2"},

        {{.type = QStringLiteral("visual")}, "a Shot10 old"},
        {{.type = QStringLiteral("audio")}, "shot2"},
        {{.model = QStringLiteral("Flux")}, "a"},
        {{.provider = QStringLiteral("fal.ai")}, "a Shot10"},
        {{.provider = QStringLiteral("FAL.ai")}, ""},
        {{.status = QStringLiteral("final")}, "a"},
        {{.orientation = QStringLiteral("portrait")}, "Shot10"},
        {{.orientation = QStringLiteral("landscape")}, "a"},
        {{.orientation = QStringLiteral("square")}, "shot2 old"},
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

TEST_F(GalleryTest, FindsModelsAndProjectsByTheNamesThatPeopleRead)
{
    const Project *project = insert(Project(QStringLiteral("Rome"), QStringLiteral("Rome")));
    addGeneration(
        add(QStringLiteral("a.png"), [&](Asset &asset) { asset.projectID = project->id; }), QStringLiteral("fal-ai/new"));
    prepare();

    state.setFilter({.search = QStringLiteral("paris")});
    EXPECT_EQ(shown(), "");
    store.library()->edit([&](Edit &edit) { edit.set(project, &Project::name, QStringLiteral("Paris")); });
    EXPECT_EQ(shown(), "a");

    state.setFilter({.search = QStringLiteral("nano dream")});
    EXPECT_EQ(shown(), "");
    FalModel model;
    model.id = QStringLiteral("fal-ai/new");
    model.name = QStringLiteral("Nano Dream");
    catalog.add(model);
    EXPECT_EQ(shown(), "a");
}

TEST_F(GalleryTest, ShowsTheWorkspaceThatIsOpen)
{
    add(QStringLiteral("a.png"));
    open(QStringLiteral("Other"));
    EXPECT_EQ(shown(), "");
    add(QStringLiteral("b.png"));
    EXPECT_EQ(shown(), "b");
    open();
    EXPECT_EQ(shown(), "a");
    add(QStringLiteral("c.png"));
    EXPECT_EQ(shown(), "a c");
}

TEST_F(GalleryTest, GoesOnShowingItemsUntilItCanSearch)
{
    add(QStringLiteral("b.png"));
    add(QStringLiteral("a.png"));
    // No worker is free to prepare the texts.
    QThreadPool &workers = *QThreadPool::globalInstance();
    QSemaphore gate;
    for (int i = 0; i < workers.maxThreadCount(); ++i)
        workers.start([&] { gate.acquire(); });
    GalleryModel fresh(store, state, catalog);
    EXPECT_EQ(fresh.count(), 2);
    state.setFilter({.search = QStringLiteral("a.png"), .sort = GallerySort::name});
    EXPECT_EQ(fresh.count(), 2);
    add(QStringLiteral("A.png"));
    EXPECT_EQ(fresh.count(), 3);

    gate.release(workers.maxThreadCount());
    prepare();
    EXPECT_EQ(fresh.ids(), gallery.ids());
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
        QObject::connect(&model, &GalleryModel::rowsInserted, &context, [this, &model](const QModelIndex &, int first, int last) {
            ++changes;
            for (int row = first; row <= last; ++row)
                ids.insert(row, model.at(row).id);
        });
        QObject::connect(
            &model, &GalleryModel::rowsMoved, &context, [this](const QModelIndex &, int from, int, const QModelIndex &, int to) {
                ++changes;
                ids.move(from, from < to ? to - 1 : to);
            });
        read();
    }

    QObject context;
    QList<QUuid> ids;
    int resets = 0;
    int changes = 0;
};

} // namespace

TEST_F(GalleryTest, FollowsEveryEditLikeAFreshQuery)
{
    QAbstractItemModelTester tester(&gallery, QAbstractItemModelTester::FailureReportingMode::Fatal);
    Follower follower(gallery);
    QRandomGenerator random(7);
    const auto pick = [&](const auto &rows) { return rows.at(random.bounded(int(rows.size()))); };
    const QStringList words{QStringLiteral("rome 2"), QStringLiteral("Rome 10"), QStringLiteral("café"), QStringLiteral("night")};
    const QStringList places{QStringLiteral("all"), QStringLiteral("all"), QStringLiteral("inbox"), QStringLiteral("favorites")};
    for (int i = 0; i < 3; ++i)
        insert(Project(pick(words), QString::number(i)));
    const Tables &tables = store.tables();

    const auto change = [&](Edit &edit) {
        const Rows<Asset> &assets = tables.assets.rows();
        const int action = assets.size() < 20 ? 0 : random.bounded(11);
        if (action < 2) {
            Asset asset(std::nullopt, MediaType::image, QStringLiteral("Inbox/") + pick(words), QString(), {});
            asset.createdAt = {double(random.bounded(20))};
            Generation generation;
            generation.id = QUuid::createUuid();
            generation.assetID = asset.id;
            generation.prompt = random.bounded(2) ? pick(words) : QString();
            generation.model = pick(words);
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
            return edit.set(asset, &Asset::localFilePath, QStringLiteral("Inbox/") + pick(words));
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
        if (step % 20 == 0) {
            GalleryFilter filter{
                .location = Place::fromText(pick(places)), .search = random.bounded(2) ? pick(words).left(3) : QString()};
            filter.sort = GallerySort(random.bounded(6));
            state.setFilter(filter);
        }
        store.library()->edit([&](Edit &edit) {
            for (int changes = 1 + random.bounded(5); changes > 0; --changes)
                change(edit);
        });

        ASSERT_EQ(follower.ids, gallery.ids()) << step;
        if (step < 10) // while texts are being prepared
            continue;
        prepare();
        GalleryRows rows(tables);
        rows.preparation().waitForFinished();
        rows.finishPreparation();
        QList<QUuid> expected;
        for (int index : GalleryQuery(state.filter(), rows, catalog).rows())
            expected.append(rows[index].id);
        ASSERT_EQ(gallery.ids(), expected) << step;
        for (int row = 0; row < gallery.count(); ++row)
            ASSERT_EQ(gallery.rowOf(gallery.at(row).id), row);
        for (const Project *project : tables.projects.rows()) {
            const auto isActive = [&](const Asset *asset) { return asset->projectID == project->id && !asset->deletedAt; };
            const Rows<Asset> &assets = tables.assets.rows();
            ASSERT_EQ(gallery.activeAssetCount(project->id), std::count_if(assets.begin(), assets.end(), isActive));
        }
    }
}

TEST_F(GalleryTest, TellsOfManyChangesInOneGo)
{
    state.setFilter({});
    Follower follower(gallery);
    const Tables &tables = store.tables();
    store.library()->edit([](Edit &edit) {
        for (int i = 0; i < 1'200; ++i)
            edit.insert(Asset(std::nullopt, MediaType::image, QStringLiteral("Inbox/%1.png").arg(i), QString(), {}));
    });
    EXPECT_EQ(follower.changes, 1);
    EXPECT_EQ(follower.resets, 0);

    const auto trashEvery = [&](int distance) {
        store.library()->edit([&](Edit &edit) {
            const Rows<Asset> assets = tables.assets.rows();
            for (int i = 0; i < assets.size(); i += distance)
                edit.set(assets.at(i), &Asset::deletedAt, Date::now());
        });
    };
    trashEvery(2);
    EXPECT_EQ(follower.changes, 1);
    EXPECT_EQ(follower.resets, 1);
    EXPECT_EQ(follower.ids, gallery.ids());
    EXPECT_EQ(gallery.count(), 600);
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
    for (const QChar letter : QStringLiteral("ABCDE"))
        ids.insert(letter, add(QString(letter) + QStringLiteral(".png")));
    const auto selected = [&] {
        QString letters;
        for (int row = 0; row < gallery.count(); ++row) {
            if (gallery.data(gallery.index(row), GalleryModel::Selected).toBool())
                letters += gallery.at(row).asset->filename().at(0);
        }
        // Then the one that the inspector shows.
        const auto inspected = state.inspectedID();
        return (letters + u'/' + (inspected ? ids.key(*inspected) : QString())).toStdString();
    };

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
    store.library()->edit([&](Edit &edit) {
        for (const char *letter : {"A", "C", "E"})
            edit.set(&asset(ids.value(QString::fromLatin1(letter))), &Asset::deletedAt, Date::now());
    });
    EXPECT_EQ(state.selection(), QSet({ids.value(QStringLiteral("B")), ids.value(QStringLiteral("D"))}));
    EXPECT_EQ(gallery.focusedRow(), -1);
    state.setMode({.kind = WorkspaceMode::contactSheets});
    state.setFilter({.location = Place::favorites});
    EXPECT_EQ(state.selection().size(), 2);

    EXPECT_EQ(GallerySelection::columns(1000, 210), 4);
    EXPECT_EQ(GallerySelection::columns(1000, 310), 3);
    EXPECT_EQ(GallerySelection::columns(100, 210), 1);
}

TEST_F(GalleryTest, OffersChoicesThatItsFilterUnderstands)
{
    GalleryFilter filter;
    for (const FilterRow &row : filterRows()) {
        EXPECT_EQ(row.value(filter), row.choices.first().value) << qPrintable(row.title);
        for (const FilterRow::Choice &choice : row.choices) {
            row.choose(filter, choice.value);
            EXPECT_EQ(row.value(filter), choice.value);
        }
    }
    EXPECT_EQ(filter,
        (GalleryFilter{.type = QStringLiteral("audio"),
            .status = QStringLiteral("rejected"),
            .orientation = QStringLiteral("square"),
            .days = 365,
            .minimumRating = 5}));
    filter.location = Place::inbox;
    filter.sort = GallerySort::name;
    EXPECT_EQ(filter.cleared(), (GalleryFilter{.location = Place::inbox, .sort = GallerySort::name}));
}

TEST_F(GalleryTest, AClipWithALaidSoundTellsOfThatSound)
{
    const QUuid clip = add(QStringLiteral("walk.mp4"), [](Asset &asset) { asset.mediaType = QStringLiteral("video"); });
    const QUuid sound = add(QStringLiteral("steps.mp3"));
    const Generation *generation = addGeneration(sound, QStringLiteral("some/model"));
    insert(AssetRelationship(sound, clip, RelationshipType::soundFrom));
    store.library()->edit([&](Edit &edit) { edit.set(generation, &Generation::estimatedCost, 0.4); });
    gallery.setOwnKeyAllowed(true);
    const auto text = [&](int role) { return gallery.data(gallery.index(gallery.rowOf(clip)), role).toString(); };

    EXPECT_EQ(text(GalleryModel::Source), catalog.displayName(QStringLiteral("some/model")));
    EXPECT_EQ(text(GalleryModel::Cost), generation->costBrief(true));
    EXPECT_EQ(text(GalleryModel::CostLabel), QStringLiteral("Its sound cost ") + generation->costBrief(true));
}

TEST_F(GalleryTest, CountsWhatTheMonthHasCost)
{
    const QDate today = QDate::currentDate();
    const Date month = Date::from(QDate(today.year(), today.month(), 1).startOfDay());
    MonthSpend spend(store);
    const auto pay = [&](Date createdAt, std::optional<double> cost, bool copied = false) {
        store.library()->edit([&](Edit &edit) {
            const Generation *generation = addGeneration(add(QStringLiteral("a.png")), QString());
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
    store.extraCharges().add({{.usd = 1}, {.date = month + -1, .usd = 10}, {.credits = 10}, {.id = saved, .usd = 10}});
    EXPECT_EQ(spend.usd(), 1.75);
}

TEST_F(GalleryTest, AShotWithoutAPromptIsCalledByItsAngle)
{
    store.library()->edit([&](Edit &edit) {
        edit.set(
            addGeneration(add(QStringLiteral("a.png")), QString("")), &Generation::parametersJSON, QString(R"({"shot":"Back"})"));
    });
    EXPECT_EQ(gallery.index(0).data(GalleryModel::Title).toString(), "Shot Set · Back");
}
