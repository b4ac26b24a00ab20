#include "base/json.h"
#include "model/request.h"
#include "support/faults.h"
#include "workspace/foreign_log.h"
#include "workspace/schema_migration.h"

#include <QDirIterator>
#include <QMap>
#include <QStorageInfo>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>

namespace {

const QString versionFile = u".pelora/schema-version"_s;
const QString newer = u"This workspace was created by a newer version of Pelora."_s;
const QString unreadable = u"This folder holds a library that this version of Pelora can’t read. Nothing was changed."_s;
const QString damaged =
    u"This workspace’s library is damaged. Your media files are untouched. Open a backup of this workspace instead."_s;

using Rows = QMap<QByteArray, QByteArrayList>; // of each table, as SQL writes the values

class Migration : public testing::Test {
protected:
    Migration() { workspace.makeFolder(u".pelora"_s); }

    Database open() const { return Database(workspace.absolute(libraryFile), Database::Open::ToWrite); }

    // An old library with `count` rows in each table. Every third one has all that may be absent, one is full of zeros and
    // empty values.
    static void createOld(const Folder &workspace, int version, int count = 9)
    {
        Database library(workspace.absolute(libraryFile), Database::Open::New);
        library.run("PRAGMA journal_mode = WAL; BEGIN");
        for (const TableSchema &table : librarySchemaOf(version)) {
            QByteArrayList names{"n"};
            QByteArrayList values{"i * 10"};
            for (const ColumnSchema &column : table.columns) {
                QByteArray value = "'" + column.name + "' || i";
                QByteArray nothing = "''";
                if (column.definition.startsWith("BLOB"))
                    value = "CAST(printf('%-16s', " + value + ") AS BLOB)", nothing = "x''";
                else if (column.definition.startsWith("INTEGER"))
                    value = "9007199254740993 + i", nothing = "0";
                else if (column.definition.startsWith("REAL"))
                    value = "i / 8.0", nothing = "0.0";
                if (column.name != "id")
                    value = "CASE i % 3 WHEN 0 THEN " + nothing + " WHEN 1 THEN "
                        + (column.definition.contains("NOT NULL") ? value : "NULL") + " ELSE " + value + " END";
                names.append(column.name);
                values.append(value);
            }
            library.run(table.create() + "; WITH RECURSIVE r(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM r WHERE i < "
                + QByteArray::number(count) + ") INSERT INTO " + table.name + '(' + names.join(',') + ") SELECT "
                + values.join(',') + " FROM r");
        }
        library.run("COMMIT");
    }

    // What the columns of that version hold now.
    static Rows rows(const Database &library, int version)
    {
        Rows all;
        for (const TableSchema &table : librarySchemaOf(version)) {
            QByteArrayList values{"quote(n)"};
            for (const ColumnSchema &column : table.columns)
                values.append("quote(" + column.name + ')');
            Statement row = library.prepare("SELECT " + values.join(" || ',' || ") + " FROM " + table.name + " ORDER BY n");
            while (row.step())
                all[table.name].append(row.bytes(0));
        }
        return all;
    }

    QMap<QString, QByteArray> files() const
    {
        QMap<QString, QByteArray> all;
        QDirIterator each(workspace.path(), QDir::Files | QDir::Hidden | QDir::System, QDirIterator::Subdirectories);
        while (each.hasNext()) {
            const QString path = QDir(workspace.path()).relativeFilePath(each.next());
            all.insert(path, workspace.read(path));
        }
        return all;
    }

    int copies() const
    {
        const QString backups = u".pelora/backups"_s;
        return workspace.exists(backups) ? int(workspace.names(backups).size()) : 0;
    }

    static QString refusal(const Folder &workspace)
    {
        try {
            WorkspaceMigration::prepare(workspace);
            return {};
        } catch (const PeloraError &error) {
            return error.message();
        }
    }

    QTemporaryDir m_folder;
    Folder workspace{m_folder.path()};
};

} // namespace

// Libraries on people's disks bear these names.
TEST_F(Migration, KnowsTheTablesOfEveryVersion)
{
    const std::vector<std::vector<int>> columns{{7, 17, 14, 4, 4, 10}, {8, 20, 14, 4, 4, 10}, {8, 20, 14, 4, 4, 10, 9},
        {8, 20, 14, 4, 4, 10, 9, 8}, {8, 20, 14, 4, 4, 10, 9, 9}, {8, 20, 16, 4, 4, 11, 9, 9},
        {8, 20, 16, 4, 4, 13, 9, 9, 12, 3}};
    for (int version = 1; version <= 7; ++version) {
        std::vector<int> found;
        for (const TableSchema &table : librarySchemaOf(version)) {
            found.push_back(int(std::count_if(table.columns.begin(), table.columns.end(),
                [](const ColumnSchema &column) { return column.expression.isEmpty(); })));
        }
        EXPECT_EQ(found, columns[version - 1]) << version;
    }

    QByteArrayList first;
    for (const TableSchema &table : librarySchemaOf(1)) {
        QByteArrayList names;
        for (const ColumnSchema &column : table.columns)
            names.append(column.name + (column.definition.contains("NOT NULL") ? "" : "?"));
        first.append(table.name + ": " + names.join(' '));
    }
    EXPECT_EQ(first.join('\n').toStdString(),
        "Project: id name createdAt updatedAt rootFolder coverAssetID? notes?\n"
        "Asset: id projectID mediaType localFilePath thumbnailFilePath? originalFilename createdAt importedAt? width height "
        "duration? fileSize mimeType favorite rating? notes? deletedAt?\n"
        "Generation: id assetID jobID provider model prompt negativePrompt? parametersJSON seed? estimatedCost? createdAt "
        "generationDuration? status providerRequestID?\n"
        "AssetRelationship: id parentAssetID childAssetID relationshipType\n"
        "ReferenceAsset: id generationID assetID position\n"
        "GenerationJob: id projectID requestData createdAt finishedAt? status errorMessage? providerRequestID? "
        "remoteHandleData? detail");
}

TEST_F(Migration, EveryVersionOpensWithItsRowsIntact)
{
    struct NewColumn {
        int version;
        const char *table;
        const char *column;
        const char *value;
    };
    const NewColumn newColumns[] = {{2, "Project", "archived", "0"}, {2, "Asset", "statusRaw", "'draft'"},
        {2, "Asset", "sourceTypeRaw", "''"}, {2, "Asset", "checksum", "NULL"}, {5, "SavedReference", "subject", "''"},
        {6, "Generation", "recipeData", "NULL"}, {6, "Generation", "copiedFromAssetID", "NULL"},
        {6, "GenerationJob", "saveOriginal", "0"}};

    for (int version = 1; version <= 6; ++version) {
        SCOPED_TRACE(version);
        QTemporaryDir folder;
        const Folder old(folder.path());
        old.makeFolder(u".pelora"_s);
        createOld(old, version);
        const auto openOld = [&] { return Database(old.absolute(libraryFile), Database::Open::ToWrite); };
        openOld().run(R"(UPDATE GenerationJob SET requestData = CAST('{"comparisonOrder":3}' AS BLOB) WHERE n = 20)");
        const Rows before = rows(openOld(), version);

        WorkspaceMigration::prepare(old);

        const Database library = openOld();
        EXPECT_TRUE(hasLibrarySchema(library));
        EXPECT_EQ(rows(library, version), before);
        EXPECT_EQ(library.integer("SELECT comparisonOrder FROM GenerationJob WHERE n = 20"), 3);
        EXPECT_EQ(library.integer("SELECT count(*) FROM ClipSequence"), 0);
        for (const auto &[since, table, column, value] : newColumns) {
            const QByteArray others = QByteArray("SELECT count(*) FROM ") + table + " WHERE " + column + " IS NOT " + value;
            EXPECT_TRUE(version >= since || library.integer(others) == 0) << column;
        }
        EXPECT_EQ(old.read(versionFile), "7");

        const QStringList copies = old.names(u".pelora/backups"_s);
        ASSERT_EQ(copies.size(), 1);
        EXPECT_TRUE(copies.first().startsWith(u"pre-v7-"_s));
        const QString copy = u".pelora/backups/"_s + copies.first() + u"/library.store"_s;
        EXPECT_EQ(rows(Database(old.absolute(copy), Database::Open::ToRead), version), before);
    }
}

TEST_F(Migration, TheFirstLibrariesOfTodaysVersionGetTheColumnsThatCameLater)
{
    createOld(workspace, schemaVersion);
    open().run("ALTER TABLE GenerationJob DROP COLUMN remoteStateRaw; ALTER TABLE GenerationJob DROP COLUMN sheetDeleted; "
               "ALTER TABLE FileMove DROP COLUMN stamp; PRAGMA user_version = 7");
    workspace.write(versionFile, "7");
    const Rows before = rows(open(), 6);

    WorkspaceMigration::prepare(workspace);

    EXPECT_TRUE(hasLibrarySchema(open()));
    EXPECT_EQ(rows(open(), 6), before);
    EXPECT_EQ(open().integer("SELECT count(*) FROM GenerationJob WHERE remoteStateRaw = ''"), 9);
    EXPECT_EQ(open().integer("SELECT count(*) FROM ClipSequence"), 9);
}

TEST_F(Migration, GenerationsGetTheRequestsOfTheirJobs)
{
    createOld(workspace, 5);
    GenerationRequest request;
    request.prompt = u"A fox"_s;
    request.comparisonID = request.creditRequestID = QUuid::createUuid();
    request.comparisonOrder = 2;
    {
        Database library = open();
        Statement jobs = library.prepare("UPDATE GenerationJob SET requestData = ? WHERE n = ?");
        jobs.bind(0, encodeJson(request));
        jobs.bind(1, qint64(20));
        jobs.run();
        library.run("UPDATE Generation SET jobID = (SELECT id FROM GenerationJob WHERE n = 20) WHERE n IN (10, 30);"
                    "UPDATE Generation SET jobID = (SELECT id FROM GenerationJob WHERE n = 40) WHERE n = 50");
    }
    WorkspaceMigration::prepare(workspace);
    Statement filled = open().prepare("SELECT n, recipeData FROM Generation WHERE recipeData IS NOT NULL ORDER BY n");
    for (const int number : {10, 30}) {
        ASSERT_TRUE(filled.step());
        EXPECT_EQ(filled.integer(0), number);
        EXPECT_EQ(decodeJson<GenerationRequest>(filled.bytes(1)), request.recipe());
    }
    EXPECT_FALSE(filled.step());
}

TEST_F(Migration, AKilledOneHarmsNothing)
{
    createOld(workspace, 1, 5000);
    const Rows before = rows(open(), 1);
    const auto logged = [&] {
        const auto log = workspace.info(libraryFile + u"-wal"_s);
        return log ? log->size : 0;
    };
    // Each attempt gets further with its changes than the one before, until one is through.
    for (qint64 limit = 0; limit < 10'000'000 && !workspace.exists(versionFile); limit += 600'000) {
        ChildProcess other([&] { WorkspaceMigration::prepare(workspace); });
        for (int i = 0; i < 50'000 && logged() <= limit && !workspace.exists(versionFile); ++i)
            usleep(100);
        other.kill();
    }
    EXPECT_EQ(workspace.read(versionFile), "7");
    const Database library = open();
    EXPECT_TRUE(hasLibrarySchema(library));
    EXPECT_EQ(rows(library, 1), before);
}

// Another release may derive other values from the same fields.
TEST_F(Migration, BringsDerivedColumnsUpToDate)
{
    WorkspaceMigration::prepare(workspace);
    open().run("DROP INDEX GenerationJobSmall; ALTER TABLE GenerationJob DROP COLUMN hasMarks;"
               "ALTER TABLE GenerationJob ADD COLUMN formerlyDerived ANY;"
               "INSERT INTO GenerationJob (id, requestData, createdAt, status, detail)"
               "VALUES (x'01', CAST('{\"markup\":[{}]}' AS BLOB), 1, 'completed', '')");
    WorkspaceMigration::prepare(workspace);
    EXPECT_TRUE(hasLibrarySchema(open()));
    EXPECT_EQ(open().integer("SELECT hasMarks FROM GenerationJob"), 1);
    EXPECT_EQ(copies(), 1);
}

TEST_F(Migration, AFullDiskHarmsNothing)
{
    ChildProcess small([&] {
        limitDisk(workspace.path(), 6 << 20);
        if (QStorageInfo(workspace.path()).bytesTotal() > 10 << 20)
            return; // mounting isn't allowed here
        const Folder disk(workspace.path());
        disk.makeFolder(u".pelora"_s);
        createOld(disk, 1, 2000);
        const QByteArray before = disk.read(libraryFile);
        EXPECT_TRUE(refusal(disk).startsWith(u"There isn’t enough free space"_s)) << refusal(disk).toStdString();
        EXPECT_EQ(disk.read(libraryFile), before);

        disk.remove(libraryFile);
        QFile filler(disk.path() + u"/filler"_s);
        ASSERT_TRUE(filler.open(QFile::WriteOnly | QFile::Unbuffered));
        while (filler.write(QByteArray(4096, 'x')) == 4096) { }
        for (qint64 room = 0; room < 600'000; room += 20'000) {
            ASSERT_TRUE(filler.resize(filler.size() - (room > 0 ? 20'000 : 0)));
            EXPECT_EQ(refusal(disk), u"The disk is full. Free some space and try again."_s) << room;
            EXPECT_FALSE(disk.exists(libraryFile));
        }
        filler.remove();
        EXPECT_EQ(refusal(disk), QString());
    });
    EXPECT_TRUE(small.succeeded());

    // Files fail to grow in the middle.
    createOld(workspace, 1, 2000);
    const QByteArray before = workspace.read(libraryFile);
    ChildProcess limited([&] {
        std::signal(SIGXFSZ, SIG_IGN);
        const rlimit limit{rlim_t(before.size() + 4096), RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &limit);
        EXPECT_EQ(refusal(workspace), u"The library of this workspace couldn’t be opened: disk I/O error."_s);
    });
    EXPECT_TRUE(limited.succeeded());
    EXPECT_EQ(copies(), 1);
    EXPECT_EQ(workspace.read(libraryFile), before);
    EXPECT_EQ(refusal(workspace), QString());
}

TEST_F(Migration, CopiesALibraryUnlessItIsKnownToBeUpToDate)
{
    const QString lostLog = libraryFile + u"-wal"_s;
    workspace.write(lostLog, "of a library that is gone");
    WorkspaceMigration::prepare(workspace);
    EXPECT_FALSE(workspace.exists(lostLog));
    EXPECT_TRUE(hasLibrarySchema(open()));
    EXPECT_EQ(workspace.read(versionFile), "7");
    EXPECT_EQ(copies(), 0);
    open().run("INSERT INTO ReferenceAsset VALUES (1, x'01', x'02', x'03', 4)");

    int expected = 0;
    for (const QByteArray recorded : {"7", "7\n", "07", "6", "-3", "", "seven", "99999999999999999999"}) {
        workspace.write(versionFile, recorded);
        EXPECT_EQ(refusal(workspace), QString());
        expected += recorded != "7";
        EXPECT_EQ(copies(), expected) << recorded.constData();
        EXPECT_EQ(workspace.read(versionFile), "7");
    }
    workspace.remove(versionFile);
    WorkspaceMigration::prepare(workspace);
    EXPECT_EQ(copies(), expected + 1);
    EXPECT_EQ(open().integer("SELECT position FROM ReferenceAsset"), 4);
}

TEST_F(Migration, RefusesWhatItCannotReadAndLeavesItAsItWas)
{
    const auto check = [&](const char *what, const QString &message) {
        SCOPED_TRACE(what);
        const auto before = files();
        EXPECT_EQ(refusal(workspace), message);
        EXPECT_EQ(files(), before);
    };

    for (const char *recorded : {"8", " 12\n", "+9"}) {
        workspace.write(versionFile, recorded);
        check(recorded, newer);
    }
    workspace.remove(versionFile);

    for (const int version : {3, 7}) {
        for (const char *change : {"PRAGMA user_version = 8", "CREATE TABLE Coins (x)", "CREATE VIEW V AS SELECT 1",
                 "CREATE TRIGGER T AFTER INSERT ON Asset BEGIN DELETE FROM Project; END", "CREATE VIRTUAL TABLE V USING fts5 (x)",
                 "ALTER TABLE Asset ADD COLUMN stars INTEGER", "ALTER TABLE Asset DROP COLUMN rating",
                 "DROP TABLE AssetRelationship"}) {
            createOld(workspace, version);
            open().run(change);
            check(change, QByteArray(change).contains("user_version") ? newer : unreadable);
            workspace.remove(libraryFile);
        }
    }

    Database(workspace.absolute(libraryFile), Database::Open::New).run("CREATE TABLE moz_places (url); PRAGMA user_version = 75");
    check("another program's database", unreadable);
    workspace.write(libraryFile, QByteArray(10'000, 'x'));
    check("no database", damaged);
    workspace.write(libraryFile, {});
    check("an empty file", damaged);
    workspace.remove(libraryFile);
    createOld(workspace, 3, 300);
    const QByteArray old = workspace.read(libraryFile);
    workspace.write(libraryFile, old.chopped(4096) + QByteArray(4096, '\0'));
    check("an old library with a lost page", damaged);
    workspace.remove(libraryFile);

    // Its program has crashed and will find its last changes in the log.
    ChildProcess crashed([&] {
        auto *database = new Database(workspace.absolute(libraryFile), Database::Open::New);
        database->run("PRAGMA journal_mode = WAL; CREATE TABLE moz_places (url)");
    });
    ASSERT_TRUE(crashed.succeeded());
    const QString log = libraryFile + u"-wal"_s;
    const QByteArray logged = workspace.read(log);
    ASSERT_FALSE(logged.isEmpty());
    EXPECT_EQ(refusal(workspace), unreadable);
    EXPECT_EQ(workspace.read(log), logged);

    workspace.remove(libraryFile);
    workspace.makeFolder(libraryFile);
    check("a folder", unreadable);
}

// The library itself may be the last file to arrive.
TEST_F(Migration, AFolderThatIsStillBeingSyncedGetsNoNewLibrary)
{
    workspace.makeFolder(u"Rome/thumbnails"_s);
    workspace.write(u"Rome/thumbnails/"_s + uuidText(QUuid::createUuid()) + u".jpg"_s, {});
    EXPECT_THROW(WorkspaceMigration::prepare(workspace), LibraryMissing);
    EXPECT_FALSE(workspace.exists(libraryFile));

    WorkspaceMigration::forgetMissingLibrary(workspace);
    WorkspaceMigration::prepare(workspace);
    EXPECT_TRUE(workspace.exists(libraryFile));
}

// Opened before the sync has caught up, a library gets a log although nobody changes it.
TEST_F(Migration, TheLogOfAnEarlierLibraryDoesNoHarm)
{
    WorkspaceMigration::prepare(workspace);
    QByteArray old;
    {
        Database library = open();
        library.run("PRAGMA user_version = 7");
        old = workspace.read(libraryLog);
    }
    open().run("INSERT INTO FileMove (source, target, stamp) VALUES (hex(zeroblob(100000)), '', '')");
    workspace.write(libraryLog, old);
    EXPECT_FALSE(Database(workspace.absolute(libraryFile), Database::Open::ToRead).faults().isEmpty());

    WorkspaceMigration::prepare(workspace);
    EXPECT_TRUE(open().faults().isEmpty());
    EXPECT_EQ(open().integer("SELECT count(*) FROM FileMove"), 1);
    const QStringList kept = workspace.names(u".pelora"_s).filter(u"library.store-wal.foreign "_s);
    ASSERT_EQ(kept.size(), 1);
    EXPECT_EQ(workspace.read(u".pelora/"_s + kept.first()), old);

    // A library that is damaged itself keeps whatever may mend it.
    workspace.write(libraryLog, old);
    QByteArray damagedLibrary = workspace.read(libraryFile);
    damagedLibrary.replace(4096, 4096, QByteArray(4096, 'x'));
    workspace.write(libraryFile, damagedLibrary);
    WorkspaceMigration::prepare(workspace);
    EXPECT_THROW(WorkspaceMigration::requireWhole(workspace), PeloraError);
    EXPECT_EQ(workspace.read(libraryLog), old);
}

// It holds the newest changes. This is how a process leaves it that is killed.
TEST_F(Migration, NoLibraryLosesItsOwnLog)
{
    WorkspaceMigration::prepare(workspace);
    Database library = open();
    Database other = open();
    library.run("PRAGMA wal_autocheckpoint = 0");
    other.run("PRAGMA wal_autocheckpoint = 0");
    const QByteArray insert = "INSERT INTO FileMove (source, target, stamp) VALUES (hex(zeroblob(9000)), '', '');";
    const QByteArray change = "UPDATE FileMove SET target = target || 'x';";
    const QByteArray copyPages = "PRAGMA wal_checkpoint(PASSIVE);";
    const std::pair<Database &, QByteArray> steps[] = {{library, "PRAGMA user_version = 7"}, {library, insert}, {other, change},
        {other, "BEGIN; SELECT * FROM FileMove"}, {library, insert + insert + copyPages}, {other, "COMMIT"}, {library, change},
        {library, copyPages}, {library, insert}, {library, copyPages + insert + copyPages}, {other, change}, {other, insert},
        {library, copyPages}, {other, "PRAGMA user_version = 7"}, {library, insert + copyPages}};
    for (auto &[connection, step] : steps) {
        SCOPED_TRACE(step.toStdString());
        connection.run(step);
        const QByteArray all = "SELECT total(length(source) + length(target)) FROM FileMove";
        QTemporaryDir folder;
        const Folder killed(folder.path());
        killed.makeFolder(u".pelora"_s);
        for (const QString name : {libraryFile, libraryLog})
            killed.write(name, workspace.read(name));
        const QByteArray log = killed.read(libraryLog);
        WorkspaceMigration::prepare(killed);
        EXPECT_EQ(killed.read(libraryLog), log);
        EXPECT_EQ(Database(killed.absolute(libraryFile), Database::Open::ToWrite).integer(all), library.integer(all));
    }
}

// It may have come before its library, and setting it aside would take it from the other computer, too.
TEST_F(Migration, TheLogOfANewerLibraryStays)
{
    WorkspaceMigration::prepare(workspace);
    const QByteArray old = workspace.read(libraryFile);
    open().run("INSERT INTO FileMove (source, target, stamp) VALUES (hex(zeroblob(100000)), '', '')");
    QByteArray newer;
    {
        Database library = open();
        library.run("PRAGMA user_version = 7");
        newer = workspace.read(libraryLog);
    }
    workspace.write(libraryFile, old);
    workspace.write(libraryLog, newer);
    WorkspaceMigration::prepare(workspace);
    EXPECT_EQ(workspace.read(libraryLog), newer);
}
