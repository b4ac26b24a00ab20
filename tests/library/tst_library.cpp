/*
 * Tests the library through its edits: what fails leaves nothing, what succeeds is announced in
 * order and is still there after reopening. Most tests edit, look at the rows in memory, and then
 * reopen the folder to compare. Others write to the database file directly, hold its lock or
 * remove its folder, to reach states that edits alone don't give. RandomEdits makes long mixed
 * runs of nested and failing edits for the first test.
 */
#include "library/library_test.h"
#include "model/request.h"
#include "support/faults.h"
#include "workspace/schema_migration.h"

#include <QRandomGenerator>
#include <QSignalSpy>

namespace {

// Changes anything, somewhere, perhaps with edits inside that fail.
class RandomEdits {
public:
    RandomEdits(Library &library, quint32 seed)
        : m_library(library)
        , m_random(seed)
    {
    }

    void edit(int depth = 0)
    {
        // Drawn before any change, but the throw comes last, so that a failing edit, about one in
        // three, has something to undo.
        const bool fails = m_random.bounded(3) == 0;
        m_library.edit([&](Edit &edit) {
            // The draw is 0 to 5 and the loop includes 0, so there are one to six changes.
            for (int i = m_random.bounded(6); i >= 0; --i)
                change(edit);
            // Depths 0, 1 and 2 may nest, so at most four edits lie in one another.
            if (depth < 3 && m_random.bounded(2)) {
                try {
                    // A failed inner edit is swallowed, and the outer one goes on and changes
                    // more. Only the inner changes may be lost by that.
                    this->edit(depth + 1);
                } catch (const PeloraError &) {
                }
                change(edit);
            }
            if (fails)
                throw PeloraError(u"No"_s);
        });
    }

private:
    template<class Record>
    const Record *any(const RecordTable<Record> &table)
    {
        // An empty table gives null, since there is no row to draw; callers must check.
        const auto &rows = table.rows();
        return rows.isEmpty() ? nullptr : rows.at(m_random.bounded(int(rows.size())));
    }

    void change(Edit &edit)
    {
        // The rows are picked before the case is known, and each is null while its table is empty.
        const Tables &tables = m_library.tables();
        const Asset *asset = any(tables.assets);
        const Generation *generation = any(tables.generations);
        const GenerationJob *job = any(tables.jobs);
        // Only twenty dates, so many assets share one and their order hangs on more than the date.
        const Date date{double(m_random.bounded(20))};
        switch (m_random.bounded(12)) {
        // Two cases of twelve insert assets and one removes them, so the table tends to grow.
        case 0:
        case 1:
            edit.insert(newAsset(QString::number(m_random.generate()), date));
            break;
        case 2: {
            GenerationRequest request;
            // Half of the jobs get a comparison. It is that of the picked job if it has one, so
            // that several jobs come to share an id and the index has groups to keep.
            if (m_random.bounded(2))
                request.comparisonID = job && job->comparisonID ? *job->comparisonID : QUuid::createUuid();
            edit.insert(GenerationJob(std::nullopt, request));
            break;
        }
        case 3:
            if (asset && job) {
                // One generation in three names a copied asset in its parameters, with null as its
                // value.
                const QString parameters = m_random.bounded(3) ? u"{}"_s : uR"({"copiedFromAssetID":null})"_s;
                edit.insert(newGeneration(asset->id, job->id, parameters));
            }
            break;
        case 4:
            // The second pick needs no check, because a first one was found in the same table. It
            // may be the same asset, which is then related to itself.
            if (asset)
                edit.insert(AssetRelationship(asset->id, any(tables.assets)->id, RelationshipType::editedFrom));
            break;
        case 5:
            if (asset)
                edit.set(asset, &Asset::createdAt, date);
            break;
        case 6:
            // Either no rating or 0 to 4. It may equal the old one, and then the edit changes
            // nothing.
            if (asset)
                edit.set(asset, &Asset::rating, m_random.bounded(2) ? std::nullopt : std::optional<qint64>(m_random.bounded(5)));
            break;
        case 7:
            if (generation && asset)
                edit.set(generation, &Generation::assetID, asset->id);
            break;
        case 8:
            if (generation)
                edit.set(generation, &Generation::parametersJSON, uR"({"cost":{"credits":2.5}})"_s);
            break;
        case 9:
            if (asset)
                edit.remove(asset);
            break;
        case 10:
            if (generation)
                edit.remove(generation);
            break;
        case 11:
            // The comparison id is changed by way of the encoded request. contentsOf() asks the
            // index by the job's comparisonID, so a job left in its old group would show after
            // reopening.
            if (job) {
                GenerationRequest request;
                request.comparisonID = QUuid::createUuid();
                edit.set(job, &GenerationJob::requestData, encodeJson(request));
            }
            break;
        }
    }

    Library &m_library;
    QRandomGenerator m_random;
};

} // namespace

// Whatever edits do, one that fails leaves nothing, and what is in memory is what the next opening reads.
TEST_F(LibraryTest, FailedEditsLeaveNothingAndOthersAreSavedWhole)
{
    // The library is kept from seed to seed, so later seeds begin with filled tables. The seed and
    // the number of the edit are printed on failure.
    for (quint32 seed = 1; seed <= 12; ++seed) {
        RandomEdits random(*library, seed);
        for (int i = 0; i < 25; ++i) {
            const std::string before = contentsOf(*library);
            try {
                random.edit();
            } catch (const PeloraError &) {
                // Reached only when the outermost edit failed. Those that succeed are checked by
                // the reopening below, which compares memory with disk.
                ASSERT_EQ(contentsOf(*library), before) << "seed " << seed << ", edit " << i;
            }
        }
        const std::string before = contentsOf(*library);
        reopen();
        ASSERT_EQ(contentsOf(*library), before) << "seed " << seed;
    }
}

TEST_F(LibraryTest, AnEditIsOneNoticeWithAllItsChanges)
{
    const Asset *kept = library->edit([](Edit &edit) { return edit.insert(newAsset(u"a.png"_s)); });
    const Asset *old = library->edit([](Edit &edit) { return edit.insert(newAsset(u"b.png"_s)); });
    // Taken after both inserts, so that a later difference comes from the edit under test alone.
    const quint64 assets = library->revision(LibraryTable::assets);
    const quint64 jobs = library->revision(LibraryTable::jobs);

    int notices = 0;
    QObject::connect(library.get(), &Library::changed, library.get(), [&](const Changes &changes) {
        ++notices;
        // Kept is set three times and listed once. The rating went from none to 3 and back, so the
        // favorite is what really changed.
        EXPECT_EQ(changes.changed<Asset>(), Rows<Asset>{kept});
        // The brief asset, inserted and removed within the edit, is not among the removed ones.
        EXPECT_EQ(changes.removed<Asset>(), Rows<Asset>{old});
        EXPECT_EQ(changes.inserted<Project>().size(), 1);
        EXPECT_EQ(changes.tables(), LibraryTable::assets | LibraryTable::projects);
        EXPECT_FALSE(library->tables().assets.rows().contains(old));
    });
    library->edit([&](Edit &edit) {
        edit.set(kept, &Asset::favorite, true);
        edit.set(kept, &Asset::rating, 3);
        edit.set(kept, &Asset::rating, std::nullopt); // as before
        edit.remove(old);
        EXPECT_TRUE(library->tables().assets.rows().contains(old)); // until the edit ends
        // An inner edit sends no notice of its own: its project is in the outer one, which is why
        // notices stays at 1.
        library->edit([](Edit &inner) { inner.insert(Project(u"P"_s, u"P-1"_s)); });
        edit.remove(edit.insert(newAsset(u"brief.png"_s)));
    });
    EXPECT_EQ(notices, 1);
    EXPECT_GT(library->revision(LibraryTable::assets), assets);
    EXPECT_EQ(library->revision(LibraryTable::jobs), jobs);

    // Setting a value that is already there is no change, so no notice goes out.
    library->edit([&](Edit &edit) { edit.set(kept, &Asset::favorite, true); });
    EXPECT_EQ(notices, 1) << "nothing changed";
}

TEST_F(LibraryTest, TheAssetAddedLastComesFirstAmongEqualDates)
{
    const Date now = Date::now();
    QStringList names;
    library->edit([&](Edit &edit) {
        for (const char *name : {"a", "b", "c"})
            edit.insert(newAsset(QString::fromLatin1(name), now));
        edit.insert(newAsset(u"old"_s, now + -1));
        edit.insert(newAsset(u"new"_s, now + 1));
    });
    // The first round sees the order that the edit made in memory, the second the order read from
    // the disk. Both must put c before b before a, though their dates are equal.
    for (int opening = 0; opening < 2; ++opening) {
        names.clear();
        for (const Asset *asset : library->tables().assets.rows())
            names.append(asset->originalFilename);
        EXPECT_EQ(names, QStringList({u"new"_s, u"c"_s, u"b"_s, u"a"_s, u"old"_s}));
        reopen();
    }
}

TEST_F(LibraryTest, NeverHoldsTwoRowsOfOneId)
{
    Asset asset = newAsset(u"a.png"_s);
    const Asset *row = library->edit([&](Edit &edit) { return edit.insert(asset); });
    EXPECT_THROW(library->edit([&](Edit &edit) { edit.insert(asset); }), PeloraError);
    asset.rating = 4;
    // Where insert() throws for a known id, put() writes into the row that is there: the same
    // pointer comes back with the new rating, and the table doesn't grow.
    EXPECT_EQ(library->edit([&](Edit &edit) { return edit.put(asset); }), row);
    EXPECT_EQ(row->rating, 4);
    EXPECT_EQ(library->tables().assets.rows().size(), 1);
}

TEST_F(LibraryTest, PackedRowsTellTheSameAsRecords)
{
    library.reset();
    // The library closes on a worker. It must be done before another connection writes to its
    // file.
    QThreadPool::globalInstance()->waitForDone();
    {
        // So many that several workers read each table.
        Database database(folder.path() + u'/' + libraryFile, Database::Open::ToWrite);
        const QByteArray numbers = "WITH RECURSIVE Number(i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM Number WHERE i < 45000) ";
        // With i % 1000 as the date, 45 assets share each one. Sizes reach 45,000,000,000,000,
        // beyond 32 bits. Notes are empty for every fifth row and NULL for the others, so a reader
        // that mixes up the two is caught.
        database.run(numbers
            + "INSERT INTO Asset (id, mediaType, localFilePath, originalFilename, createdAt, width, height, fileSize, mimeType, "
              "favorite, notes, checksum) SELECT randomblob(16), 'image', 'Inbox/' || i, iif(i % 3, 'Snö', ''), i % 1000, -i, i, "
              "i * 1000000000, '', i % 2, iif(i % 5, NULL, ''), hex(randomblob(32)) FROM Number");
        // Only 44991 to 45000 are queued, which makes the ten active jobs expected below.
        database.run(numbers
            + "INSERT INTO GenerationJob (id, requestData, createdAt, status, detail) SELECT randomblob(16), x'', i, "
              "iif(i > 44990, 'queued', 'completed'), 'a text that no other row has: ' || i FROM Number");
    }
    reopen();
    const Tables &tables = library->tables();
    EXPECT_EQ(tables.activeJobs().size(), 10);

    struct Seen {
        QUuid id;
        qint64 number;
        QString path;
        std::optional<QString> notes;
        qint64 size;
        bool operator==(const Seen &) const = default;
    };
    const auto read = [](const auto &assets) {
        std::vector<Seen> seen;
        assets.template each<&Asset::id, &Row::number, &Asset::localFilePath, &Asset::notes, &Asset::fileSize>(
            [&](const QUuid &id, qint64 number, const QString &path, const std::optional<QString> &notes, qint64 size) {
                seen.push_back({id, number, path, notes, size});
            });
        return seen;
    };
    // One row is changed after opening, so that the reading below meets both rows as they were
    // loaded and one that was edited.
    library->edit([&](Edit &edit) { edit.set(tables.assets.at(7), &Asset::notes, u"changed"_s); });
    const std::vector<Seen> packed = read(tables.assets);
    // Taken before the removal, so it must go on giving all 45,000 rows while the table itself has
    // one less.
    const auto snapshot = tables.assets.snapshot();
    library->edit([&](Edit &edit) { edit.remove(tables.assets.at(3)); });
    EXPECT_TRUE(read(snapshot) == packed);

    std::vector<Seen> records;
    for (const Asset *row : tables.assets.rows())
        records.push_back({row->id, RecordTable<Asset>::rowOf(row)->number, row->localFilePath, row->notes, row->fileSize});
    EXPECT_EQ(records.size(), 44'999);
    // The asset at index 3 was removed after packed was read. It is put back at its place, and
    // both ways of reading must then agree row by row.
    records.insert(records.begin() + 3, packed[3]);
    EXPECT_TRUE(records == packed);
    // The date was i % 1000, so the number stands for both keys: newest date first, and the higher
    // number first among equals. 44999 comes before 43999, and both before 44998.
    EXPECT_TRUE(
        std::ranges::is_sorted(packed, std::greater(), [](const Seen &row) { return std::pair(row.number % 1000, row.number); }));
}

TEST_F(LibraryTest, TextsComeBackAsTheyWereWritten)
{
    const QString id = u"0157E1F9-A702-46B2-9EDD-1D78E1856263"_s;
    const QString checksum = u"ca542ac612cfa2e1a200012d06437fef99bfba54d4f2c1a5b955630219aec13a"_s;
    // Near misses of ids and checksums stand beside real ones: an id one character short or with
    // mixed case, a checksum of 63, 65 or upper-case digits. Each must come back to the letter,
    // also from a form that suits only the real ones.
    const QStringList texts{u""_s, u"a"_s, u"/"_s, u"Fox/"_s, u"Fox/thumbnails/"_s + id + u".jpg"_s,
        u"Fox/thumbnails/"_s + id.toLower(), id, id.first(35), id.first(20) + id.sliced(20).toLower(),
        u"11111111-1111-1111-1111-111111111111.jpg"_s, checksum, checksum.first(63), checksum + u'0', checksum.toUpper(),
        u"Fox/füchse-1.jpg"_s, u"füchse-1.jpg"_s, u"Fox/\uFEFFfox.jpg"_s, u"jpg"_s, u"a fox / a hen, "_s + checksum,
        u"fox "_s.repeated(100), u"fox "_s.repeated(500), u"Fox/"_s.repeated(80) + id};
    QStringList written;
    library->edit([&](Edit &edit) {
        for (int round = 0; round < 5; ++round) { // texts that come often are kept in another way
            for (int i = 0; i < texts.size(); ++i) {
                Asset asset = newAsset(texts[i]);
                // The shift by round pairs the texts anew each time. For the notes, 7 has no
                // common factor with the 22 texts, so every round uses each text once there too.
                asset.localFilePath = texts[(i + round) % texts.size()];
                asset.notes = texts[(i * 7 + round) % texts.size()];
                written.append(asset.originalFilename + u'|' + asset.localFilePath + u'|' + *asset.notes);
                edit.insert(asset);
            }
        }
    });
    reopen();
    QStringList read;
    library->tables().assets.each<&Asset::originalFilename, &Asset::localFilePath, &Asset::notes>(
        [&](const QString &name, const QString &path, const std::optional<QString> &notes) {
            read.append(name + u'|' + path + u'|' + notes.value_or(u"none"_s));
        });
    // Assets are read in the library's order, not in that of writing, so both lists are sorted
    // first.
    written.sort();
    read.sort();
    EXPECT_EQ(read, written);
}

TEST_F(LibraryTest, LargeValuesStayOnDiskAndAreNeverCopiedUnread)
{
    const QString parameters = uR"({"cost":{"credits":12},"é":"\u0000"})"_s;
    const Generation *generation = library->edit([&](Edit &edit) {
        const Generation *row = edit.insert(newGeneration(QUuid::createUuid(), QUuid::createUuid(), parameters));
        // The text can be read inside the edit that inserts it, before it is saved.
        EXPECT_EQ(library->read(row, &Generation::parametersJSON), parameters);
        return row;
    });
    // The number was taken out of the parameters' cost, so it is at hand without reading the text
    // again.
    EXPECT_EQ(generation->credits, 12);
    // Once saved, the record no longer holds the text; read() fetches it.
    EXPECT_EQ(generation->parametersJSON.unsaved(), nullptr);
    EXPECT_EQ(library->read(generation, &Generation::parametersJSON), parameters);
    EXPECT_EQ(library->read(generation, &Generation::recipeData), std::nullopt);

    Generation copy = *generation;
    // A new id, so that the insert can't fail as a duplicate. It must fail because the copied
    // record doesn't hold its large text, and a std::logic_error tells that apart from a
    // PeloraError.
    copy.id = QUuid::createUuid();
    EXPECT_THROW(library->edit([&](Edit &edit) { edit.insert(copy); }), std::logic_error);
    EXPECT_THROW(library->edit([&](Edit &edit) { edit.set(generation, &Generation::parametersJSON, copy.parametersJSON); }),
        std::logic_error);
}

TEST_F(LibraryTest, ANestedEditLeavesTheListOfTheOuterLoopAlone)
{
    for (int i = 0; i < 8; ++i)
        library->edit([&](Edit &edit) { edit.insert(newAsset(QString::number(i))); });
    library->edit([&](Edit &) {
        for (const Asset *asset : library->tables().assets.rows()) {
            // The inner edit takes the asset out of the table while the outer loop still walks its
            // list. The record itself must last longer, since its id is read right after.
            library->edit([&](Edit &inner) { inner.remove(asset); });
            EXPECT_EQ(library->tables().assets.record(asset->id), nullptr);
        }
    });
    EXPECT_TRUE(library->tables().assets.rows().isEmpty());
}

TEST_F(LibraryTest, ListenersAndHooksMayEditAndAllHearOfItInOrder)
{
    const auto add = [&](const char *name) {
        library->edit([&](Edit &edit) { edit.insert(newAsset(QString::fromLatin1(name))); });
    };
    QString heard;
    // Connected first, so on the notice of a it adds b before the next listener has heard of a.
    // Single shot, or each notice would add another asset without end.
    QObject::connect(library.get(), &Library::changed, library.get(), std::bind(add, "b"), Qt::SingleShotConnection);
    QObject::connect(library.get(), &Library::changed,
        [&](const Changes &changes) { heard += changes.inserted<Asset>().first()->originalFilename; });
    // The notices must still arrive as a, b, c: b is added while a is being announced, and c by a
    // hook that runs after the commit.
    library->edit([&](Edit &edit) {
        add("a");
        edit.afterCommit([&] { add("c"); });
    });
    EXPECT_EQ(heard, u"abc"_s);
    reopen();
    EXPECT_EQ(library->tables().assets.rows().size(), 3);
}

TEST_F(LibraryTest, FileWorkHangsOnTheEdit)
{
    QStringList log;
    const auto note = [&](const char *what) { return [&log, what] { log.append(QString::fromLatin1(what)); }; };
    library->edit([&](Edit &edit) {
        edit.onRollback(note("outer undone"));
        edit.afterCommit(note("outer done"));
        // The failed inner edit runs its own hooks at once, from the newest to the oldest, and the
        // one that throws doesn't stop the next. Its afterCommit is dropped, and the hooks of the
        // outer edit wait for that edit's own end.
        EXPECT_THROW(library->edit([&](Edit &inner) {
            inner.onRollback(note("first"));
            inner.onRollback([] { throw PeloraError(u"only logged"_s); });
            inner.onRollback(note("second"));
            inner.afterCommit(note("inner done"));
            throw PeloraError(u"No"_s);
        }),
            PeloraError);
        EXPECT_EQ(log, QStringList({u"second"_s, u"first"_s})) << "newest first, nobody else's";
        log.clear();
    });
    EXPECT_EQ(log, QStringList(u"outer done"_s));
}

TEST_F(LibraryTest, AViewThatFailsDoesNotMakeASavedEditFail)
{
    QObject::connect(library.get(), &Library::changed, [] { throw PeloraError(u"only logged"_s); });
    // The listener stays connected, so the second edit also shows that the first failure left the
    // library usable.
    for (const char *name : {"a.png", "b.png"})
        library->edit([&](Edit &edit) { edit.insert(newAsset(QString::fromLatin1(name))); });
    EXPECT_EQ(library->tables().assets.rows().size(), 2);
}

TEST_F(LibraryTest, ManyRecordsChangeAsSoonAsAWorkerHasSavedThem)
{
    library->edit(insertMany);
    // A list of its own, which keeps its order while the table changes: assets[0] is 999, the
    // newest.
    const Rows<Asset> assets = library->tables().assets.rows();
    const std::string before = contentsOf(*library);
    const auto change = [&](Edit &edit) {
        edit.remove(assets.first());
        for (const Asset *asset : assets.sliced(1)) {
            edit.set(asset, &Asset::rating, 2);
            edit.set(asset, &Asset::rating, 3);
        }
        // A record made in this edit is also changed in it, so the worker must save the insert and
        // the later values together.
        const Asset *made = edit.insert(newAsset(u"made"_s));
        edit.set(made, &Asset::notes, u"and changed"_s);
        const Generation *generation = edit.insert(newGeneration(made->id, {}, u"{\"a\":1}"_s));
        edit.set(generation, &Generation::parametersJSON, uR"({"copiedFromAssetID":1})"_s);
    };
    // A second connection takes the write lock, which holds the worker up. This gives the test a
    // moment in which the change is surely unfinished and the memory must still be as before.
    Database busy(library->workspace().absolute(libraryFile), Database::Open::ToWrite);
    busy.run("PRAGMA busy_timeout = 60000; BEGIN IMMEDIATE"); // for which the worker waits
    QCoro::Task<> changing = library->editMany(u"Change All"_s, change);
    EXPECT_FALSE(changing.isReady());
    EXPECT_EQ(contentsOf(*library), before);
    busy.run("ROLLBACK");
    // Asked for while the large change is under way. It must see that change's rating of 3, so 3 +
    // 1 gives 4; run earlier, it would find no rating to add to.
    library->edit([&](Edit &edit) { edit.set(assets[1], &Asset::rating, *assets[1]->rating + 1); });
    EXPECT_EQ(assets[1]->rating, 4) << "it comes after the others";
    waited(std::move(changing));

    waited(library->history().apply(library, HistoryAction::undo));
    // Checked on assets[2], because assets[1] was changed again by the later edit.
    EXPECT_EQ(assets[2]->rating, std::nullopt);
    // Undo brings back the removed asset but leaves the made one: 1000 - 1 + 1 + 1 = 1001.
    EXPECT_EQ(library->tables().assets.rows().size(), assets.size() + 1);
    waited(library->history().apply(library, HistoryAction::redo));
    const std::string after = contentsOf(*library);
    library->editMany(u"Delete All"_s, [&](Edit &edit) {
        for (const Asset *asset : assets.sliced(1))
            edit.set(asset, &Asset::deletedAt, Date::now());
    });
    // Asked for without waiting for the edit above, whose task is dropped. The undo must still
    // follow it and take back just that, or the contents would differ from after.
    waited(library->history().apply(library, HistoryAction::undo)); // which is quicker than the edit
    EXPECT_EQ(contentsOf(*library), after);
    reopen();
    EXPECT_EQ(contentsOf(*library), after);
}

TEST_F(LibraryTest, ManyRecordsThatCannotBeSavedStayAsTheyWere)
{
    library->edit(insertMany);
    const std::string before = contentsOf(*library);
    // The saving of the first thousand must be over before its folder goes, or that could fail
    // instead of the edit under test.
    waitUntilQuiet();
    library->workspace().removeAll(u".pelora"_s);
    bool takenBack = false;
    const auto change = [&](Edit &edit) {
        for (const Asset *asset : library->tables().assets.rows())
            edit.remove(asset);
        insertMany(edit);
        // Shows that a large edit, too, runs its rollback hooks when the worker fails, and not
        // only when the function throws.
        edit.onRollback([&] { takenBack = true; });
    };
    EXPECT_NE(failureOf(library->editMany(u"Change All"_s, change)), QString());
    EXPECT_TRUE(takenBack);
    EXPECT_EQ(contentsOf(*library), before);
    // A change that was not saved must not be offered for undoing.
    EXPECT_TRUE(library->history().undo().empty());
}

TEST_F(LibraryTest, RefusesEditsDuringABackup)
{
    const Asset *asset = library->edit([](Edit &edit) { return edit.insert(newAsset(u"a.png"_s)); });
    library->setBackingUp(true);
    try {
        // It must throw before anything changes, since favorite is checked afterwards. FAIL() is
        // reached only if it doesn't.
        library->edit([&](Edit &edit) { edit.set(asset, &Asset::favorite, true); });
        FAIL();
    } catch (const PeloraError &error) {
        EXPECT_EQ(error.message(),
            u"Pelora is backing up this workspace. Please wait until the backup finishes before making changes."_s);
    }
    EXPECT_FALSE(asset->favorite);
    library->setBackingUp(false);
    library->edit([&](Edit &edit) { edit.set(asset, &Asset::favorite, true); });
}

TEST_F(LibraryTest, AFolderIsOpenOnce)
{
    EXPECT_EQ(openLibrary(folder.path()), library);
    // The link lies in the folder and points to it, so the same workspace has a second path. It
    // must give the same object, not a second library over the same file.
    ASSERT_TRUE(QFile::link(folder.path(), folder.path() + u"/link"_s));
    EXPECT_EQ(openLibrary(folder.path() + u"/link"_s), library);
    QTemporaryDir other;
    EXPECT_NE(openLibrary(other.path()), library);
}

// The window may leave a library while a worker still looks at it. That one may then open it anew, with the window waiting.
TEST_F(LibraryTest, AWorkerMayBeTheLastToLeave)
{
    QThread *end = nullptr;
    // Without a context object the lambda runs in the thread that destroys the library, which is
    // what end records.
    QObject::connect(library.get(), &QObject::destroyed, [&] { end = QThread::currentThread(); });
    library->edit([](Edit &edit) { edit.insert(Project(u"Sea"_s, {})); }); // it is going to be put on the disk
    // Moving the pointer leaves the fixture without a library, so the worker holds the last
    // reference. It lets go before opening, so that it doesn't simply get its own library back.
    auto openAnew = [last = std::move(library), path = folder.path()]() mutable {
        last.reset();
        return openLibrary(path)->tables().projects.rows().size();
    };
    // result() blocks this thread, so its event loop can't help: the opening must manage without
    // it. The count of 1 shows that the project was not lost between the two.
    EXPECT_EQ(onWorker(std::move(openAnew)).result(), 1);
    // Only now do events run here again, and the old library can be destroyed in this thread.
    EXPECT_TRUE(soon([&] { return end; }));
    EXPECT_EQ(end, QThread::currentThread()) << "where its timers run";
}
