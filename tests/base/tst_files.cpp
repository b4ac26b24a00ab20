/*
 * Checks the file layer that keeps reads and writes within one folder, on real files in a
 * temporary directory. Contents are first written to a NewFile, which gets its name by place or
 * placeNumbered only if that name is free; one that is never placed vanishes with its object. The
 * tests provoke what rarely happens: links leading out, racing threads, a full disk, missing
 * system calls and killed processes. Whatever can't be undone within a process, such as a system
 * call filter, runs in the child process of an EXPECT_EXIT, which works on the same folder as its
 * parent.
 */
#include "base/files.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <linux/audit.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>

#include <csignal>
#include <filesystem>
#include <thread>

// Set to true, it makes the next unlinkat do its work and still report an error. That call resets
// it, so it also tells whether the call was reached.
static bool losesAnswers = false; // as a server does that dies behind its work

// Defined in the test program, this takes the place of the C library's function, so removals by
// the code under test come through here.
extern "C" int unlinkat(int folder, const char *name, int flags) noexcept
{
    // Goes straight to the kernel, as calling unlinkat by name would end up here again.
    const int result = int(syscall(SYS_unlinkat, folder, name, flags));
    if (!std::exchange(losesAnswers, false))
        return result;
    errno = EIO;
    return -1;
}

namespace {

using Kind = FileInfo::Kind;

class Files : public testing::Test {
protected:
    // "inside" is the folder under test, "outside" lies beside it.
    Files()
    {
        Folder beside(m_temporary.path());
        beside.write(u"outside"_s, "private");
        beside.makeFolder(u"elsewhere"_s);
    }

    // The target is stored as given, without being resolved or having to exist. A relative one
    // counts from the folder in which the link lies.
    void link(const char *to, const char *relative)
    {
        std::filesystem::create_symlink(to, QFile::encodeName(folder.path() + u'/').toStdString() + relative);
    }

    QByteArray outside() const { return Folder(m_temporary.path()).read(u"outside"_s); }

    // The file is still without a final name. It is removed with the returned object unless a test
    // places it.
    NewFile fileWith(const QByteArray &contents) const
    {
        NewFile file = folder.newFile({});
        file.write(contents);
        return file;
    }

    // Declared before the folder, which is created inside it.
    QTemporaryDir m_temporary;
    Folder folder{m_temporary.filePath(u"inside"_s), true};
};

// Files written by this process can't grow beyond a size while this lives: what a full disk does, with another errno.
class FullDisk {
public:
    explicit FullDisk(rlim_t size)
    {
        // Going beyond the limit raises SIGXFSZ, which would end the process. With the signal
        // ignored, the write fails with an error instead.
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_before);
        // Only the soft limit is lowered. The hard one stays, since an unprivileged process
        // couldn't raise it again in the destructor.
        const rlimit limit{size, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &m_before); }

private:
    rlimit m_before;
};

} // namespace

TEST_F(Files, NoPathLeavesTheFolder)
{
    folder.makeFolder(u"sub"_s);
    link("../outside", "link");
    link("..", "up");
    link("/", "root");
    link("../../outside", "sub/deep");
    const QString absolute = m_temporary.filePath(u"outside"_s);
    // The ways out: by "..", behind a real folder, through a link to the parent, by an absolute
    // path, through a link to the root, and the parent itself.
    for (const QString &path :
        {u"../outside"_s, u"sub/../../outside"_s, u"up/outside"_s, absolute, u"root"_s + absolute, u".."_s}) {
        SCOPED_TRACE(path.toStdString());
        EXPECT_FALSE(folder.info(path));
        EXPECT_THROW(folder.read(path), PeloraError);
        EXPECT_THROW(folder.absolute(path), PeloraError);
        EXPECT_THROW(folder.write(path, "mine"), PeloraError);
        EXPECT_THROW(folder.makeFolder(path + u"/new"_s), PeloraError);
        NewFile file = fileWith("mine");
        EXPECT_THROW(folder.place(file, path + u"/new"_s), PeloraError);
        EXPECT_THROW(folder.move(path, u"stolen"_s), PeloraError);
        // Whether this throws or quietly does nothing is left open. What counts is that the
        // outside file is still there, which is checked at the end.
        try {
            folder.remove(path);
        } catch (const PeloraError &) {
        }
    }
    // A link at the end of a path is looked at itself and not followed. Reading through it is
    // refused, while writing puts a new file in its place and leaves the target alone.
    for (const QString &path : {u"link"_s, u"sub/deep"_s}) {
        EXPECT_TRUE(folder.info(path)->link);
        EXPECT_EQ(folder.info(path)->kind, Kind::Other);
        EXPECT_FALSE(folder.isFile(path));
        EXPECT_THROW(folder.read(path), PeloraError);
        EXPECT_THROW(folder.absolute(path), PeloraError);
        folder.write(path, "mine"); // replaces the link
        EXPECT_EQ(folder.read(path), "mine");
    }
    // An empty path and "./" both mean the folder itself, which can be neither written nor
    // removed.
    EXPECT_THROW(folder.write({}, "mine"), PeloraError);
    EXPECT_THROW(folder.remove(u"./"_s), PeloraError);
    EXPECT_EQ(outside(), "private");
    // Still just "inside", "outside" and "elsewhere", so "stolen" or "new" didn't turn up beside
    // the folder.
    EXPECT_EQ(Folder(m_temporary.path()).names({}).size(), 3);
}

TEST_F(Files, LinksInsideTheFolderWork)
{
    folder.makeFolder(u"a/b"_s);
    folder.write(u"a/b/file"_s, "text");
    link("a/b", "short");
    EXPECT_EQ(folder.read(u"short/file"_s), "text");
    // The result has the link resolved and the "." dropped, so it names the real place.
    EXPECT_EQ(folder.absolute(u"short/./file"_s), folder.path() + u"/a/b/file"_s);
    EXPECT_EQ(folder.absolute(u"short/new"_s), folder.path() + u"/a/b/new"_s);
    // Parts that don't exist yet are added as they are once the existing ones are resolved, so a
    // path can be worked out before its folders are made.
    EXPECT_EQ(folder.absolute(u"short/gone/too/new"_s), folder.path() + u"/a/b/gone/too/new"_s);
    EXPECT_EQ(folder.info(u"short"_s)->kind, Kind::Folder);
    // Removes the link and not the folder to which it leads.
    folder.remove(u"short"_s);
    EXPECT_TRUE(folder.isFile(u"a/b/file"_s));
}

TEST_F(Files, RemovesAFolderButNotWhereItsLinksLead)
{
    for (const char *path : {"kept/file", "gone/file", "gone/deep/file"}) {
        // Drops the last part to get the parent folder: "gone/deep/file" gives "gone/deep".
        folder.makeFolder(QString::fromLatin1(path).section(u'/', 0, -2));
        folder.write(QString::fromLatin1(path), "text");
    }
    // One link leads to a neighbour within the folder, the next one out of it. Removing "gone"
    // must delete both links without entering either target.
    link("../kept", "gone/link");
    link("../../elsewhere", "gone/deep/out");
    folder.removeAll(u"gone"_s);
    EXPECT_EQ(folder.names({}), QStringList(u"kept"_s));
    EXPECT_THROW(folder.removeAll(u"."_s), PeloraError);
    EXPECT_TRUE(folder.isFile(u"kept/file"_s));
    EXPECT_TRUE(Folder(m_temporary.path()).exists(u"elsewhere"_s));
}

TEST_F(Files, ReadsOnlyRegularFilesOfABearableSize)
{
    // Opening a pipe to read normally waits until someone writes to it, so a reader that didn't
    // look at the kind of file could hang here.
    ASSERT_EQ(mkfifo(QFile::encodeName(folder.path() + u"/pipe.png"_s).constData(), 0600), 0);
    folder.write(u"large"_s, QByteArray(100, 'x'));
    EXPECT_THROW(folder.read(u"pipe.png"_s), PeloraError);
    EXPECT_THROW(folder.copy(folder.path() + u"/pipe.png"_s, {}), PeloraError);
    EXPECT_THROW(sha256(folder.path()), PeloraError);
    // The limit is inclusive: 100 bytes are refused at 99 and read at 100.
    EXPECT_THROW(folder.read(u"large"_s, 99), FileError);
    EXPECT_EQ(folder.read(u"large"_s, 100).size(), 100);
}

TEST_F(Files, AFinishedFileNeverReplacesAnother)
{
    // The link leads to nothing, yet its name is taken all the same.
    link("nowhere", "dangling");
    folder.write(u"taken"_s, "old");
    folder.makeFolder(u"folder"_s);
    {
        NewFile file = fileWith("new");
        // A taken name gives false and no exception, and the file stays usable: the same one is
        // placed under a free name below.
        for (const char16_t *taken : {u"taken", u"dangling", u"folder"})
            EXPECT_FALSE(folder.place(file, QString::fromUtf16(taken)));
        EXPECT_FALSE(folder.move(u"taken"_s, u"dangling"_s));
        EXPECT_TRUE(folder.place(file, u"folder/free"_s));
        // Never placed, so it is gone at the closing brace and isn't among the three names counted
        // at the end.
        NewFile dropped = fileWith("dropped");
    }
    EXPECT_EQ(folder.read(u"taken"_s), "old");
    EXPECT_EQ(folder.read(u"folder/free"_s), "new");
    EXPECT_EQ(folder.names({}).size(), 3);
}

TEST_F(Files, WritersRacingForOneNameGetOneEach)
{
    std::vector<std::jthread> writers;
    for (int writer = 0; writer < 4; ++writer) {
        writers.emplace_back([this, writer] {
            // Four writers with 25 files each write the numbers 0 to 99, each number once.
            for (int i = 0; i < 25; ++i) {
                NewFile file = fileWith(QByteArray::number(writer * 25 + i));
                // The lambda turns a number into a name, and a number that is taken leads to
                // another try. Together the writers must fill 1 to 100 without a gap.
                folder.placeNumbered(file, [](int number) { return u"result-%1"_s.arg(number); });
            }
        });
    }
    // Destroying a jthread joins it, so the files are complete before they are read.
    writers.clear();
    QSet<QByteArray> contents;
    for (int number = 1; number <= 100; ++number)
        contents.insert(folder.read(u"result-%1"_s.arg(number)));
    // A set drops duplicates, so a size of 100 means that no result was lost or written over.
    EXPECT_EQ(contents.size(), 100);
}

// Some file systems can neither refuse to replace while renaming nor link.
TEST_F(Files, NothingIsReplacedOnSimplerFileSystemsEither)
{
    // Builds a seccomp filter that answers the given system calls with an error, EINVAL by
    // default, or with another action. It can't be taken off again, so it may only be installed in
    // a child process.
    const auto without = [](std::initializer_list<quint32> calls, quint32 answer = SECCOMP_RET_ERRNO | EINVAL) {
        std::vector<sock_filter> program{BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr))};
        for (const quint32 call : calls) {
            // On a match it goes on to the next instruction, which returns the answer; otherwise
            // it skips that one and compares the next call.
            program.push_back(BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, call, 0, 1));
            program.push_back(BPF_STMT(BPF_RET | BPF_K, answer));
        }
        program.push_back(BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW));
        const sock_fprog filter{static_cast<unsigned short>(program.size()), program.data()};
        // The first call is needed because the kernel takes a filter from an unprivileged process
        // only if that has given up gaining new privileges.
        return prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 && prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &filter) == 0;
    };
    // Gives a bool because a failed expectation in a child wouldn't reach the parent, which sees
    // only the exit code. At the end only "taken" is left, so it can run again in the same folder.
    const auto works = [&] {
        folder.write(u"taken"_s, "old");
        NewFile file = fileWith("new");
        const bool placed = !folder.place(file, u"taken"_s) && folder.place(file, u"free"_s);
        const bool moved = !folder.move(u"free"_s, u"taken"_s) && folder.move(u"free"_s, u"moved"_s);
        const bool right = folder.read(u"taken"_s) == "old" && folder.read(u"moved"_s) == "new";
        folder.remove(u"moved"_s);
        folder.makeFolder(u"a/b"_s);
        folder.makeFolder(u"full/c"_s);
        // A folder replaces neither a folder with contents nor a file, but moves to a free name
        // with what is in it.
        const bool folders = !folder.move(u"a"_s, u"full"_s) && !folder.move(u"a"_s, u"taken"_s) && folder.move(u"a"_s, u"d"_s)
            && folder.exists(u"d/b"_s) && folder.exists(u"full/c"_s);
        folder.removeAll(u"d"_s);
        folder.removeAll(u"full"_s);
        return placed && moved && right && folders && folder.names({}).size() == 1;
    };
    // Two steps down: first without the rename that refuses to replace, where linking is still
    // possible, then without linking as well.
    EXPECT_EXIT(std::_Exit(without({SYS_renameat2}) && works() ? 0 : 1), testing::ExitedWithCode(0), "");
    EXPECT_EXIT(std::_Exit(without({SYS_renameat2, SYS_linkat}) && works() ? 0 : 1), testing::ExitedWithCode(0), "");

    const auto keepsTheFile = [&] {
        // Becomes true only if the filter was installed. The move then links the new name and
        // removes the old one, and that removal is reported as failed although it happened.
        losesAnswers = without({SYS_renameat2});
        EXPECT_THROW(folder.move(u"taken"_s, u"free"_s), FileError);
        // The file must survive under its new name: taking the link back after the error would
        // delete the last one. The flag being false proves that the faked error occurred.
        return !losesAnswers && folder.read(u"free"_s) == "old";
    };
    EXPECT_EXIT(std::_Exit(keepsTheFile() ? 0 : 1), testing::ExitedWithCode(0), "");
    // The child's move stays on disk. The parent has no filter and puts the file back for the next
    // case.
    EXPECT_TRUE(folder.move(u"free"_s, u"taken"_s));

    const auto killedWhileRenaming = [&] {
        // Keeps the kernel from writing a core dump when the child is killed.
        prctl(PR_SET_DUMPABLE, 0);
        // The second filter kills the process at the plain rename, so it dies in the middle of the
        // move.
        if (without({SYS_renameat2, SYS_linkat}) && without({SYS_renameat}, SECCOMP_RET_KILL_PROCESS))
            folder.move(u"taken"_s, u"free"_s);
    };
    EXPECT_EXIT(killedWhileRenaming(), testing::KilledBySignal(SIGSYS), "");
    EXPECT_TRUE(folder.move(u"taken"_s, u"free"_s)) << "nothing is left in the way";
}

TEST_F(Files, AFullDiskRuinsNothing)
{
    folder.write(u"settings"_s, "good");
    const QString large = m_temporary.filePath(u"outside"_s);
    Folder(m_temporary.path()).write(u"outside"_s, QByteArray(3 << 20, 'x'));
    {
        // Writing stops at 2 MiB while the contents are 3 MiB. The source was written before, when
        // there was no limit yet.
        const FullDisk full(2 << 20);
        EXPECT_THROW(folder.write(u"settings"_s, QByteArray(3 << 20, 'y')), FileError);
        EXPECT_THROW(folder.copy(large, {}), FileError);
        // Asking for a checksum is tried separately, as the data then has to be read by the
        // process while it is copied.
        QString checksum;
        EXPECT_THROW(folder.copy(large, {}, {}, &checksum), FileError);
    }
    EXPECT_EQ(folder.read(u"settings"_s), "good");
    // Neither the failed write nor the failed copies left a partial file behind.
    EXPECT_EQ(folder.names({}).size(), 1);
}

TEST_F(Files, CopiesWithChecksumAndDate)
{
    QByteArray contents(40 << 20, Qt::Uninitialized);
    // i * 31 alone would repeat in every block of 4096 bytes, because 31 × 4096 is a multiple of
    // 256. Adding i / 4096 makes neighbouring blocks differ, so swapped ones would be noticed.
    for (qsizetype i = 0; i < contents.size(); ++i)
        contents[i] = char(i * 31 + i / 4096);
    Folder(m_temporary.path()).write(u"outside"_s, contents);
    const QString source = m_temporary.filePath(u"outside"_s);
    std::filesystem::last_write_time(
        QFile::encodeName(source).constData(), std::filesystem::file_time_type::clock::now() - std::chrono::hours(48));
    link("../outside", "link");

    QString checksum;
    // The source of a copy may lie outside and be a link, which is followed here, unlike in read.
    NewFile hashed = folder.copy(folder.path() + u"/link"_s, {}, {}, &checksum);
    NewFile plain = folder.copy(source, {});
    ASSERT_TRUE(folder.place(hashed, u"hashed"_s) && folder.place(plain, u"plain"_s));
    EXPECT_EQ(folder.read(u"hashed"_s), contents);
    EXPECT_EQ(folder.read(u"plain"_s), contents);
    EXPECT_EQ(checksum, sha256(source));
    // The source is dated 48 hours back, so a copy that took the present time would fail. The hour
    // between 47 and 48 is slack.
    EXPECT_LT(folder.info(u"plain"_s)->modified, Date::now() + -47 * 3600.0);

    std::stop_source stop;
    // The stop is requested beforehand, so the outcome doesn't depend on how fast the copy is.
    stop.request_stop();
    EXPECT_THROW(folder.copy(source, {}, stop.get_token()), Cancelled);
    EXPECT_THROW(folder.copy(source, {}, stop.get_token(), &checksum), Cancelled);
    EXPECT_THROW(sha256(source, stop.get_token()), Cancelled);
    // The link and the two placed copies; the cancelled ones left nothing.
    EXPECT_EQ(folder.names({}).size(), 3);
}

TEST_F(Files, ChecksumIsThePlainDigestInLowerCase)
{
    folder.write(u"empty"_s, {});
    folder.write(u"abc"_s, "abc");
    EXPECT_EQ(sha256(folder.absolute(u"empty"_s)), u"e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855"_s);
    EXPECT_EQ(sha256(folder.absolute(u"abc"_s)), u"ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"_s);
}

TEST_F(Files, WhatAKilledProcessLeftIsRemovedAndNothingElse)
{
    // SIGKILL lets no destructor run, so the unplaced file stays in the folder for the parent to
    // find.
    EXPECT_EXIT(
        {
            NewFile lost = fileWith("lost");
            raise(SIGKILL);
        },
        testing::KilledBySignal(SIGKILL), "");
    folder.write(u".pelora"_s, "kept");
    NewFile current = fileWith("current");
    // The lost file, ".pelora" and the current file, which is still in use by this process.
    ASSERT_EQ(folder.names({}).size(), 3);
    // Takes only the lost one. The current file must stay, as it can still be placed afterwards.
    folder.removeLeftovers({});
    EXPECT_EQ(folder.names({}).size(), 2);
    EXPECT_TRUE(folder.place(current, u"placed"_s));
}

TEST_F(Files, LocationsAreComparedByWholePartsWithLinksResolved)
{
    folder.makeFolder(u"a/b"_s);
    // The name begins with the text "a/b", so comparing paths as plain strings would wrongly put
    // it inside that folder.
    folder.makeFolder(u"a/bc"_s);
    link("a/b", "link");
    const auto at = [&](const char16_t *relative) { return folder.path() + QString::fromUtf16(relative); };
    EXPECT_TRUE(liesIn(at(u"/a/b"), at(u"/a/b/")));
    // The location needn't exist, and links are resolved on either side, as the next two lines
    // show.
    EXPECT_TRUE(liesIn(at(u"/a/b/not/there"), at(u"/a/b")));
    EXPECT_TRUE(liesIn(at(u"/link/x"), at(u"/a/b")));
    EXPECT_TRUE(liesIn(at(u"/a/b"), at(u"/link")));
    EXPECT_FALSE(liesIn(at(u"/a/bc"), at(u"/a/b")));
    // The ".." is resolved first, which leads out of a/b and into a/bc.
    EXPECT_FALSE(liesIn(at(u"/a/b/../bc"), at(u"/a/b")));
    EXPECT_FALSE(liesIn(at(u"/a"), at(u"/a/b")));
    EXPECT_TRUE(liesIn(at(u""), u"/"_s));
}
