#include "support/faults.h"
#include "support/waited.h"
#include "workspace/side_file.h"
#include "workspace/workspace_files.h"

#include <QSignalSpy>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <filesystem>

// A disk that is unplugged just as a file has got its name.
static std::atomic<bool> failsLast = false;

extern "C" int fsync(int file)
{
    if (!failsLast)
        return int(syscall(SYS_fsync, file));
    errno = EIO;
    return -1;
}

namespace {

const QString file = u".pelora/notes.json"_s;
const QString copy = u".pelora/notes.json.previous"_s;

class Notes : public SideFile<QStringList> {
public:
    Notes()
        : SideFile({.file = u"notes.json"_s, .subject = u"saved notes"_s, .noWorkspace = u"Choose a workspace first."_s})
    {
    }

    void add(const char *note)
    {
        entries.append(QString::fromUtf8(note));
        persist();
    }
};

class SideFiles : public testing::Test {
protected:
    QTemporaryDir m_temporary;
    Folder root = WorkspaceFiles::prepare(m_temporary.filePath(u"Pelora"_s)).root;
    Notes notes;

    void load() { notes.load(notes.reader()(root)); }
};

const char *const saveFailed =
    "Your saved notes couldn’t be saved. Keep Pelora open so you don’t lose your latest changes. Check that your workspace "
    "folder is available and your disk has free space, then open Workspace Health and choose Try Saving Again.";
const char *const loadedCopy =
    "Pelora couldn’t open your latest saved notes, so it loaded an earlier saved version. Some recent changes may be missing. "
    "Review what was recovered, then open Workspace Health and choose Try Saving Again to keep the recovered version.";
const char *const cannotOpen = "Pelora couldn’t open your saved notes. Nothing has been replaced. To recover this information, "
                               "open a workspace backup that contains it.";

} // namespace

TEST_F(SideFiles, ChangesWhileSomebodyWaitsEndTheWaitOnce)
{
    load();
    notes.add("a");
    QCoro::Task<> waiting = notes.written();
    notes.add("b");
    notes.add("c");
    QCoro::waitFor(std::move(waiting));
    EXPECT_EQ(root.read(file), R"(["a","b","c"])");
}

TEST_F(SideFiles, TheLastGoodContentsStayBeside)
{
    WorkspaceJSON::write(QList<int>{1}, root, file);
    EXPECT_FALSE(root.exists(copy));
    WorkspaceJSON::write(QList<int>{2}, root, file);
    EXPECT_EQ(root.read(copy), "[1]");
    root.write(file, "[2,");
    WorkspaceJSON::write(QList<int>{3}, root, file);
    EXPECT_EQ(root.read(file), "[3]");
    EXPECT_EQ(root.read(copy), "[1]");
    EXPECT_THROW(WorkspaceJSON::write(QList<double>{std::nan("")}, root, file), PeloraError);
    EXPECT_EQ(root.read(file), "[3]");
}

TEST_F(SideFiles, KilledAtAnyMomentTheyHoldWholeContents)
{
    int last = 0;
    for (int round = 0; round < 30 || last < 3; ++round) { // a busy disk needs longer for the first ones
        ChildProcess writer([&] {
            for (int n = last + 1;; ++n)
                WorkspaceJSON::write(QList<int>(20'000, n), root, file);
        });
        usleep(useconds_t(3000 + 700 * round));
        writer.kill();
        if (!root.exists(file))
            continue;
        const auto newest = decodeJson<QList<int>>(root.read(file));
        ASSERT_EQ(newest, QList<int>(20'000, newest.first()));
        EXPECT_GE(newest.first(), last);
        last = newest.first();
        if (root.exists(copy)) {
            const auto older = decodeJson<QList<int>>(root.read(copy));
            ASSERT_EQ(older, QList<int>(20'000, older.first()));
            EXPECT_TRUE(older.first() == last || older.first() == last - 1);
        }
    }
}

TEST_F(SideFiles, AFullDiskKeepsTheOldContents)
{
    ChildProcess other([&] {
        limitDisk(root.path(), 1 << 20);
        const Folder disk = WorkspaceFiles::prepare(root.path()).root;
        WorkspaceJSON::write(QByteArray(200'000, 'a'), disk, file);
        const QByteArray before = disk.read(file);
        EXPECT_THROW(WorkspaceJSON::write(QByteArray(2'000'000, 'b'), disk, file), FileError);
        EXPECT_EQ(disk.read(file), before);
        WorkspaceJSON::write(QByteArray(200'000, 'c'), disk, file); // nothing unfinished takes the space
        EXPECT_EQ(disk.names(u".pelora"_s).size(), 2);
    });
    EXPECT_TRUE(other.succeeded());
}

TEST_F(SideFiles, ReadsTheNewestThatIsWhole)
{
    const struct {
        const char *file;
        const char *copy;
        QStringList entries;
        const char *issue;
        bool unreadable;
    } cases[] = {
        {nullptr, nullptr, {}, "", false},
        {nullptr, "[\"old\"]", {}, "", false},
        {"[\"new\"]", "[\"old\"]", {u"new"_s}, "", false},
        {"[\"new\"", "[\"old\"]", {u"old"_s}, loadedCopy, false},
        {"", nullptr, {}, cannotOpen, true},
        {"{}", "[1]", {}, cannotOpen, true},
    };
    for (const auto &example : cases) {
        SCOPED_TRACE(example.file ? example.file : "missing");
        root.remove(file);
        root.remove(copy);
        if (example.file)
            root.write(file, example.file);
        if (example.copy)
            root.write(copy, example.copy);
        QSignalSpy failures(&notes, &Notes::failed);
        load();
        EXPECT_EQ(notes.entries, example.entries);
        EXPECT_EQ(notes.issue(), QString::fromUtf8(example.issue));
        EXPECT_EQ(notes.unreadable(), example.unreadable);
        EXPECT_FALSE(notes.pendingWrite());
        EXPECT_EQ(failures.size(), notes.issue().isEmpty() ? 0 : 1);
        EXPECT_EQ(notes.canRetrySave(), !notes.issue().isEmpty() && !example.unreadable);
    }
}

TEST_F(SideFiles, ARecoveredVersionReplacesTheDamagedOne)
{
    root.write(file, "[\"new\"");
    root.write(copy, "[\"old\"]");
    load();
    notes.persist();
    notes.flush();
    EXPECT_EQ(root.read(file), "[\"old\"]");
    EXPECT_EQ(root.read(copy), "[\"old\"]");
    EXPECT_EQ(notes.issue(), QString());
}

TEST_F(SideFiles, TheyAlsoStayWhereAFileHasOneNameOnly)
{
    ChildProcess stick([&] {
        refuseHardLinks();
        WorkspaceJSON::write(QList<int>{1}, root, file);
        WorkspaceJSON::write(QList<int>{2}, root, file);
        EXPECT_EQ(root.read(copy), "[1]");
        EXPECT_EQ(root.read(file), "[2]");
    });
    EXPECT_TRUE(stick.succeeded());
}

// What Pelora wrote itself isn't decoded again, but what has changed since is.
TEST_F(SideFiles, WhatWasDamagedSinceTheLastWriteReplacesNoCopy)
{
    load();
    const auto save = [&](const char *note) {
        notes.add(note);
        notes.flush();
    };
    save("one");
    save("two");
    EXPECT_EQ(root.read(copy), "[\"one\"]");
    root.write(file, "[\"one\",");
    save("three");
    EXPECT_EQ(root.read(file), "[\"one\",\"two\",\"three\"]");
    EXPECT_EQ(root.read(copy), "[\"one\"]");
    save("four");
    EXPECT_EQ(root.read(copy), "[\"one\",\"two\",\"three\"]");
    const QStringList kept = root.names(u".pelora"_s).filter(u"notes.json.damaged "_s);
    ASSERT_EQ(kept.size(), 1);
    EXPECT_EQ(root.read(u".pelora/"_s + kept.first()), "[\"one\",");
    EXPECT_EQ(root.names(u".pelora"_s).filter(u"notes"_s).size(), 3);
}

// As a sync brings it while the workspace is open here.
TEST_F(SideFiles, WhatAnotherComputerHasSavedIsKept)
{
    const QByteArray own = "[\"here 1\"]";
    const QByteArray other = "[\"there 1\"]";
    const QString path = root.path() + u'/' + file;
    const struct {
        const char *name;
        bool isThere; // before the workspace is opened
        std::function<void()> sync;
    } cases[] = {
        {"in its place", true, [&] { root.write(file, other); }},
        {"first of all", false, [&] { root.write(file, other); }},
        {"as the same file, with its size and time", true,
            [&] {
                const auto time = std::filesystem::last_write_time(path.toStdString());
                QFile same(path);
                ASSERT_TRUE(same.open(QFile::ReadWrite));
                same.write("[\"HERE 1\"]");
                same.close();
                std::filesystem::last_write_time(path.toStdString(), time);
            }},
    };
    for (const auto &example : cases) {
        for (const bool isRead : {true, false}) {
            SCOPED_TRACE(testing::Message() << example.name << (isRead ? "" : ", before what was read is taken over"));
            for (const QString &name : root.names(u".pelora"_s))
                root.remove(u".pelora/"_s + name);
            if (example.isThere)
                root.write(file, own);
            const auto contents = notes.reader()(root);
            if (isRead)
                notes.load(contents);
            example.sync();
            const QByteArray brought = root.read(file);
            if (!isRead)
                notes.load(contents);
            for (const char *note : {"here 2", "here 3", "here 4"}) {
                notes.add(note);
                notes.flush();
            }
            EXPECT_EQ(root.read(u".pelora/notes.replaced-1.json"_s), brought);
            EXPECT_EQ(root.names(u".pelora"_s).size(), 3) << "once";
        }
    }
}

TEST_F(SideFiles, ComputersThatTakeTurnsKeepNothingElse)
{
    for (int turn = 0; turn < 3; ++turn) {
        Notes computer;
        computer.load(computer.reader()(root));
        for (const char *note : {"a", "b"}) {
            computer.add(note);
            computer.flush();
            // A sync may write again what it has, and a disk that comes back numbers its files anew.
            root.write(file, root.read(file));
        }
    }
    EXPECT_EQ(decodeJson<QStringList>(root.read(file)).size(), 6);
    EXPECT_EQ(root.names(u".pelora"_s).size(), 2);
}

TEST_F(SideFiles, AWriteThatFailsKeepsAnotherVersionOnce)
{
    load();
    root.write(file, "[\"there\"]");
    root.makeFolder(copy);
    for (const char *note : {"one", "two", "three"}) {
        notes.add(note);
        notes.flush();
    }
    EXPECT_TRUE(notes.pendingWrite());
    ASSERT_TRUE(root.move(copy, u"away"_s));
    notes.persist();
    notes.flush();
    EXPECT_EQ(root.read(file), "[\"one\",\"two\",\"three\"]");
    EXPECT_EQ(root.names(u".pelora"_s).filter(u"replaced"_s), QStringList(u"notes.replaced-1.json"_s));
}

// Once the disk is back, it may hold what any of them has written, or what was there before.
TEST_F(SideFiles, WhatAFailedWriteLeavesIsNoOtherVersion)
{
    for (const char *left : {R"(["one"])", R"(["one","two"])", R"(["one","two","three"])"}) {
        SCOPED_TRACE(left);
        root.write(file, R"(["one"])");
        load();
        failsLast = true;
        for (const char *note : {"two", "three"}) {
            notes.add(note);
            notes.flush();
            EXPECT_TRUE(notes.pendingWrite());
        }
        failsLast = false;
        root.write(file, left);
        notes.add("four");
        notes.flush();
        EXPECT_EQ(root.read(file), R"(["one","two","three","four"])");
        EXPECT_EQ(root.read(copy), left);
        EXPECT_EQ(root.names(u".pelora"_s).size(), 2);
    }
}

// A write that fails may leave both names with the same file. The next one must not mind.
TEST_F(SideFiles, ACopyThatIsTheSameFileIsFollowedByTheNext)
{
    load();
    notes.add("one");
    notes.flush();
    ASSERT_TRUE(root.linkOver(file, copy));
    notes.add("two");
    notes.flush();
    EXPECT_EQ(root.read(file), "[\"one\",\"two\"]");
    EXPECT_EQ(root.read(copy), "[\"one\"]");
    EXPECT_TRUE(root.names(u".pelora"_s).filter(u"-new-"_s).isEmpty());
}

TEST_F(SideFiles, DamagedFilesStayUntilThePersonStartsAnew)
{
    root.write(file, "damaged");
    root.makeFolder(copy);
    load();
    QSignalSpy failures(&notes, &Notes::failed);
    notes.add("one");
    notes.add("two");
    notes.flush();
    EXPECT_EQ(failures.size(), 2);
    EXPECT_TRUE(notes.pendingWrite());
    EXPECT_EQ(root.read(file), "damaged");

    notes.startAnew();
    notes.flush();
    EXPECT_EQ(root.read(file), "[\"one\",\"two\"]");
    EXPECT_EQ(notes.issue(), QString());
    EXPECT_EQ(root.names(u".pelora"_s).filter(u".damaged "_s).size(), 2);
}

TEST_F(SideFiles, AHoldDelaysWritesAndMakesUpForThem)
{
    load();
    notes.add("before");
    notes.setPaused(true);
    QCoro::waitFor(notes.written());
    EXPECT_EQ(root.read(file), "[\"before\"]");
    notes.add("one");
    notes.add("two");
    notes.flush();
    EXPECT_EQ(root.read(file), "[\"before\"]");
    EXPECT_TRUE(notes.pendingWrite());
    EXPECT_FALSE(notes.canRetrySave());
    notes.setPaused(false);
    notes.flush();
    EXPECT_EQ(root.read(file), "[\"before\",\"one\",\"two\"]");
    EXPECT_EQ(root.read(copy), "[\"before\"]"); // written once
}

TEST_F(SideFiles, AFailedWriteIsToldAndCanBeRepeated)
{
    load();
    root.makeFolder(copy);
    notes.add("one");
    notes.flush();
    notes.add("two");
    EXPECT_TRUE(soon([&] { return !notes.issue().isEmpty(); }));
    EXPECT_EQ(notes.issue(), QString::fromUtf8(saveFailed));
    EXPECT_TRUE(notes.pendingWrite() && notes.canRetrySave());
    EXPECT_EQ(root.read(file), "[\"one\"]");

    ASSERT_TRUE(root.move(copy, u"away"_s));
    notes.persist();
    EXPECT_TRUE(soon([&] { return !notes.pendingWrite(); }));
    EXPECT_EQ(notes.issue(), QString());
    EXPECT_EQ(root.read(file), "[\"one\",\"two\"]");
}

TEST_F(SideFiles, TheNewestContentsWin)
{
    load();
    for (int i = 0; i < 500; ++i) {
        notes.add("x");
        if (i % 50 == 0)
            QCoreApplication::processEvents();
    }
    EXPECT_TRUE(notes.pendingWrite());
    QCoro::waitFor(notes.written());
    EXPECT_FALSE(notes.pendingWrite());
    EXPECT_EQ(decodeJson<QStringList>(root.read(file)).size(), 500);
    {
        Notes closing;
        closing.load(closing.reader()(root));
        closing.add("last");
        closing.add("words");
    }
    EXPECT_EQ(decodeJson<QStringList>(root.read(file)).size(), 502);
}

TEST_F(SideFiles, EachWorkspaceKeepsItsOwn)
{
    notes.add("homeless");
    EXPECT_EQ(notes.issue(), u"Choose a workspace first."_s);
    EXPECT_TRUE(notes.pendingWrite());
    EXPECT_FALSE(notes.canRetrySave());
    load();
    EXPECT_TRUE(notes.entries.isEmpty());

    const Folder other = WorkspaceFiles::prepare(m_temporary.filePath(u"Other"_s)).root;
    notes.add("first");
    notes.load(notes.reader()(other));
    notes.add("second");
    notes.flush();
    QCoreApplication::processEvents();
    EXPECT_EQ(root.read(file), "[\"first\"]");
    EXPECT_EQ(other.read(file), "[\"second\"]");
    notes.load(notes.reader()(std::nullopt));
    EXPECT_TRUE(notes.entries.isEmpty() && notes.issue().isEmpty());
}

TEST_F(SideFiles, TheCopyOfADeletedFileIsNotReplaced)
{
    root.write(copy, "[\"old\"]");
    load();
    for (const char *note : {"one", "two", "three"}) {
        notes.add(note);
        notes.flush();
    }
    const QStringList kept = root.names(u".pelora"_s).filter(u".kept "_s);
    ASSERT_EQ(kept.size(), 1);
    EXPECT_EQ(root.read(u".pelora/"_s + kept.first()), "[\"old\"]");
    EXPECT_EQ(root.read(copy), "[\"one\",\"two\"]");
}

// What is missing or damaged can be written again as long as it is in memory.
TEST_F(SideFiles, AnInspectionTellsWhatHelps)
{
    const char *const missing = "The saved copy is missing from this workspace. Keep Pelora open and choose Try Saving Again to "
                                "save the information that is still available.";
    const char *const damaged = "The saved copy couldn’t be opened. Keep Pelora open and choose Try Saving Again to save the "
                                "information that is still available.";
    const char *const lost = "This information is missing from the workspace. Open a workspace backup to recover it.";
    const char *const unreadable = "This saved information couldn’t be opened. Open a workspace backup to recover it.";
    const struct {
        const char *file;
        const char *copy;
        bool inMemory;
        const char *issue;
    } cases[] = {
        {nullptr, nullptr, false, ""},
        {nullptr, "[]", false, lost},
        {"[]", nullptr, false, ""},
        {"{", "[]", false, unreadable},
        {nullptr, "[]", true, missing},
        {"[\"one\"]", "{", true, ""},
        {"[1]", "[]", true, damaged},
    };
    for (const auto &example : cases) {
        SCOPED_TRACE(example.file ? example.file : "missing");
        root.write(file, example.inMemory ? "[\"one\"]" : "[]");
        load();
        root.remove(file);
        root.remove(copy);
        if (example.file)
            root.write(file, example.file);
        if (example.copy)
            root.write(copy, example.copy);
        const QString issue = notes.inspection()(root);
        EXPECT_EQ(issue, QString::fromUtf8(example.issue));
        if (issue.isEmpty())
            continue;
        const QSignalSpy failures(&notes, &Notes::failed);
        notes.noteLoss(issue);
        EXPECT_EQ(notes.canRetrySave(), example.inMemory);
        EXPECT_EQ(notes.pendingWrite(), example.inMemory);
        EXPECT_EQ(failures.size(), 0);
        notes.persist();
        notes.flush();
        EXPECT_EQ(notes.inspection()(root), QString());
    }
}
