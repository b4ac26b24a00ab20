/*
 * Checks how names in a workspace are made, kept apart and cleaned up, on a real temporary
 * directory. The fixture prepares a workspace with its inbox. Tests then get a NewFile, which has
 * contents but no final name, and pass it to UniqueNames::place, which picks a numbered path.
 * Staged purges and parallel threads compete for those names, and a killed child process leaves
 * files for removeLeftovers.
 */
#include "support/faults.h"
#include "workspace/purge_journal.h"
#include "workspace/workspace_files.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

namespace {

class WorkspaceFilesTest : public testing::Test {
protected:
    WorkspaceFilesTest() { files.prepareInbox(); }

    // Order matters: files takes its path from m_temporary, and root refers into files.
    // Destruction runs backwards, so the directory goes last.
    QTemporaryDir m_temporary;
    WorkspaceFiles files = WorkspaceFiles::prepare(m_temporary.filePath(u"Media/Pelora"_s));
    const Folder &root = files.root;
    const QString folder = u"Inbox/generated"_s;

    NewFile newFile(const QByteArray &contents = "new") const
    {
        NewFile file = root.newFile(folder);
        file.write(contents);
        return file;
    }
};

} // namespace

TEST(SafeName, KeepsLettersOfAnyScript)
{
    // A run of unsuitable characters becomes one hyphen, as for the colon and space in "cat:
    // photo", while hyphens in the text are kept, so "a - b" gets three. Unsuitable characters at
    // the ends are dropped, and if nothing is left the name is Untitled.
    const std::pair<const char *, const char *> cases[] = {
        {"", "Untitled"},
        {"   ", "Untitled"},
        {"***", "Untitled"},
        {"  My cat: photo #2  ", "My-cat-photo-2"},
        {"a - b", "a---b"},
        {"draft_v2--final", "draft_v2--final"},
        {"über Café", "über-Café"},
        {"สวัสดี ครับ", "สวัสดี-ครับ"},
        {"../../.ssh/config", "ssh-config"},
        {"a\tb\nc", "a-b-c"},
    };
    for (const auto &[text, name] : cases)
        EXPECT_EQ(WorkspaceFiles::safeName(QString::fromUtf8(text)), QString::fromUtf8(name)) << text;
    EXPECT_EQ(WorkspaceFiles::safeName(QString(100, u'a')), QString(80, u'a'));
    // The suffix counts towards the 80 characters: its 8 leave 72 for the text.
    EXPECT_EQ(WorkspaceFiles::safeName(QString(100, u'a'), u"-trimmed"_s), QString(72, u'a') + u"-trimmed"_s);
}

TEST_F(WorkspaceFilesTest, ProjectsOfOneNameGetFoldersOfTheirOwn)
{
    const QString first = files.createProjectFolder(u"Trip: Rome"_s);
    const QString second = files.createProjectFolder(u"Trip: Rome"_s);
    EXPECT_TRUE(first.startsWith(u"Trip-Rome-"_s));
    EXPECT_NE(first, second);
    EXPECT_EQ(root.names(first).size(), 4);
}

TEST_F(WorkspaceFilesTest, LinksInPlaceOfFoldersAreLeftAlone)
{
    const Folder elsewhere(m_temporary.filePath(u"Large disk"_s), true);
    elsewhere.write(u"a.png"_s, "a");
    // On the second pass removeAll meets the link made in the first. It must remove the link
    // without emptying its target, which the check of a.png after the loop confirms.
    for (const QString &target : {elsewhere.path(), u"/nowhere"_s}) {
        root.removeAll(u"Inbox/imported"_s);
        QFile::link(target, root.path() + u"/Inbox/imported"_s);
        files.prepareInbox();
        files.removeLeftovers();
        EXPECT_FALSE(root.exists(u"Inbox/imported/a.png"_s));
    }
    EXPECT_EQ(elsewhere.names({}), QStringList(u"a.png"_s));
    root.removeAll(u"Inbox"_s);
    QFile::link(elsewhere.path(), root.path() + u"/Inbox"_s);
    files.prepareInbox();
    EXPECT_EQ(elsewhere.names({}), QStringList(u"a.png"_s));
}

TEST_F(WorkspaceFilesTest, NamesAreNumberedPastWhateverStandsThere)
{
    const auto named = [&](const char *name) { return folder + u'/' + QString::fromUtf8(name); };
    root.write(named("Sunset-001.png"), "old");
    root.makeFolder(named("Sunset-002.png"));
    // A check that follows links would take this name for free.
    std::filesystem::create_symlink("nowhere", QFile::encodeName(root.path() + u'/' + named("Sunset-003.png")).toStdString());

    UniqueNames names(root);
    EXPECT_EQ(names.uniquePath(folder, u"Sunset!"_s, u"PNG"_s), named("Sunset-004.png"));
    NewFile file = newFile();
    // No file was made for 004, so names must remember the paths it handed out to arrive at 005.
    EXPECT_EQ(names.place(file, folder, u"Sunset"_s, u"png"_s), named("Sunset-005.png"));
    EXPECT_EQ(root.read(named("Sunset-001.png")), "old");

    // An extension may come from the reply of a server.
    EXPECT_EQ(names.uniquePath(folder, {}, u"/../../x"_s), named("Untitled-001"));
    EXPECT_EQ(names.uniquePath(folder, {}, {}), named("Untitled-002"));
}

TEST_F(WorkspaceFilesTest, AFileToPurgeKeepsItsName)
{
    const QString gone = folder + u"/cat-001.png"_s;
    // The purge is only staged here. If place gave out cat-001.png again, the retry below could
    // delete the new file.
    PurgeJournal(root).stagePurge({gone});
    NewFile file = newFile();
    const QString path = UniqueNames(root).place(file, folder, u"cat"_s, u"png"_s);
    PurgeJournal(root).retryPendingPurge([](const QString &) { return false; });
    EXPECT_TRUE(root.isFile(path)); // though no record names it yet
}

TEST_F(WorkspaceFilesTest, NoTwoNamesDifferOnlyInCase)
{
    root.write(folder + u"/Cat-001.png"_s, "old");
    UniqueNames names(root);
    EXPECT_EQ(names.uniquePath(folder, u"cat"_s, u"png"_s), folder + u"/cat-002.png"_s);
    // Numbers are shared between spellings: cat-002.png was handed out just before, so CAT goes on
    // to 003 although no such file exists.
    EXPECT_EQ(names.uniquePath(folder, u"CAT"_s, u"png"_s), folder + u"/CAT-003.png"_s);
    PurgeJournal(root).stagePurge({folder + u"/Élan-001.png"_s}); // its file is gone already
    EXPECT_EQ(UniqueNames(root).uniquePath(folder, u"élan"_s, u"png"_s), folder + u"/élan-002.png"_s);
}

// 80 letters of these scripts take more than the 255 bytes that a name may have.
TEST_F(WorkspaceFilesTest, LongNamesOfEveryScriptCanBeSaved)
{
    for (const char *word : {"สวัสดีครับ", "नमस्ते", "👩‍👩‍👧‍👦", "漢字", "e\u0301\u0302\u0303"}) {
        NewFile file = newFile();
        const QString path = UniqueNames(root).place(file, folder, QString::fromUtf8(word).repeated(90), u"jpeg"_s);
        EXPECT_TRUE(root.isFile(path)) << word;
    }
    NewFile file = newFile();
    // The 501 characters take 1001 bytes in UTF-8, so a cut between whole letters cannot shorten
    // this name enough; it has to fall inside the letter.
    const QString marks = u'a' + QString(500, QChar(0x301)); // one letter, as people see it
    EXPECT_TRUE(root.isFile(UniqueNames(root).place(file, folder, marks, u"png"_s)));
}

TEST_F(WorkspaceFilesTest, ResultsThatArriveTogetherAllStay)
{
    std::vector<std::jthread> jobs;
    for (int job = 0; job < 4; ++job) {
        jobs.emplace_back([&, job] {
            // With an object for each job, names remembered in one cannot keep the jobs apart.
            UniqueNames names(root);
            for (int i = 0; i < 25; ++i) {
                // Contents run from 0 to 99 without repeats (job 3 with i 24 gives 99), so a file
                // that replaced another would leave the set short.
                NewFile file = newFile(QByteArray::number(job * 25 + i));
                names.place(file, folder, u"cat"_s, u"png"_s);
            }
        });
    }
    jobs.clear();
    QSet<QByteArray> contents;
    for (const QString &name : root.names(folder))
        contents.insert(root.read(folder + u'/' + name));
    EXPECT_EQ(contents.size(), 100);
}

TEST_F(WorkspaceFilesTest, AKilledProcessLeavesNothingForGood)
{
    const QString project = files.createProjectFolder(u"Film"_s);
    const QStringList folders{folder, project + u"/thumbnails"_s, u".pelora/recovery/job"_s, QString()};
    root.makeFolder(folders[2]);
    root.makeFolder(u"lost+found"_s);
    std::filesystem::permissions(QFile::encodeName(root.path() + u"/lost+found"_s).toStdString(), std::filesystem::perms::none);
    const auto names = [&] {
        qsizetype count = 0;
        for (const QString &name : folders)
            count += root.names(name).size();
        return count;
    };
    const qsizetype before = names();
    ChildProcess writer([&] {
        // The vector holds the files unplaced until the kill, which runs no destructors. Since
        // ready is written last, all four exist once the parent sees it.
        std::vector<NewFile> unfinished;
        for (const QString &name : folders)
            unfinished.push_back(root.newFile(name));
        root.write(u"ready"_s, {});
        pause();
    });
    while (!root.exists(u"ready"_s))
        usleep(1000);
    writer.kill();
    EXPECT_EQ(names(), before + folders.size() + 1);
    files.removeLeftovers();
    EXPECT_EQ(names(), before + 1);
}
