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

namespace {

using Kind = FileInfo::Kind;

class Files : public testing::Test {
protected:
    // "inside" is the folder under test, "outside" lies beside it.
    Files()
    {
        Folder beside(m_temporary.path());
        beside.write(QStringLiteral("outside"), "private");
        beside.makeFolder(QStringLiteral("elsewhere"));
    }

    void link(const char *to, const char *relative)
    {
        std::filesystem::create_symlink(to, QFile::encodeName(folder.path() + u'/').toStdString() + relative);
    }

    QByteArray outside() const { return Folder(m_temporary.path()).read(QStringLiteral("outside")); }

    NewFile fileWith(const QByteArray &contents) const
    {
        NewFile file = folder.newFile({});
        file.write(contents);
        return file;
    }

    QTemporaryDir m_temporary;
    Folder folder{m_temporary.filePath(QStringLiteral("inside")), true};
};

// Files written by this process can't grow beyond a size while this lives: what a full disk does, with another errno.
class FullDisk {
public:
    explicit FullDisk(rlim_t size)
    {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_before);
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
    folder.makeFolder(QStringLiteral("sub"));
    link("../outside", "link");
    link("..", "up");
    link("/", "root");
    link("../../outside", "sub/deep");
    const QString absolute = m_temporary.filePath(QStringLiteral("outside"));
    for (const QString &path : {QStringLiteral("../outside"), QStringLiteral("sub/../../outside"), QStringLiteral("up/outside"),
             absolute, QStringLiteral("root") + absolute, QStringLiteral("..")}) {
        SCOPED_TRACE(path.toStdString());
        EXPECT_FALSE(folder.info(path));
        EXPECT_THROW(folder.read(path), PeloraError);
        EXPECT_THROW(folder.absolute(path), PeloraError);
        EXPECT_THROW(folder.write(path, "mine"), PeloraError);
        EXPECT_THROW(folder.makeFolder(path + QStringLiteral("/new")), PeloraError);
        NewFile file = fileWith("mine");
        EXPECT_THROW(folder.place(file, path + QStringLiteral("/new")), PeloraError);
        EXPECT_THROW(folder.move(path, QStringLiteral("stolen")), PeloraError);
        try {
            folder.remove(path);
        } catch (const PeloraError &) {
        }
    }
    for (const QString &path : {QStringLiteral("link"), QStringLiteral("sub/deep")}) {
        EXPECT_TRUE(folder.info(path)->link);
        EXPECT_EQ(folder.info(path)->kind, Kind::Other);
        EXPECT_FALSE(folder.isFile(path));
        EXPECT_THROW(folder.read(path), PeloraError);
        EXPECT_THROW(folder.absolute(path), PeloraError);
        folder.write(path, "mine"); // replaces the link
        EXPECT_EQ(folder.read(path), "mine");
    }
    EXPECT_THROW(folder.write({}, "mine"), PeloraError);
    EXPECT_THROW(folder.remove(QStringLiteral("./")), PeloraError);
    EXPECT_EQ(outside(), "private");
    EXPECT_EQ(Folder(m_temporary.path()).names({}).size(), 3);
}

TEST_F(Files, LinksInsideTheFolderWork)
{
    folder.makeFolder(QStringLiteral("a/b"));
    folder.write(QStringLiteral("a/b/file"), "text");
    link("a/b", "short");
    EXPECT_EQ(folder.read(QStringLiteral("short/file")), "text");
    EXPECT_EQ(folder.absolute(QStringLiteral("short/./file")), folder.path() + QStringLiteral("/a/b/file"));
    EXPECT_EQ(folder.absolute(QStringLiteral("short/new")), folder.path() + QStringLiteral("/a/b/new"));
    EXPECT_EQ(folder.info(QStringLiteral("short"))->kind, Kind::Folder);
    folder.remove(QStringLiteral("short"));
    EXPECT_TRUE(folder.isFile(QStringLiteral("a/b/file")));
}

TEST_F(Files, RemovesAFolderButNotWhereItsLinksLead)
{
    for (const char *path : {"kept/file", "gone/file", "gone/deep/file"}) {
        folder.makeFolder(QString::fromLatin1(path).section(u'/', 0, -2));
        folder.write(QString::fromLatin1(path), "text");
    }
    link("../kept", "gone/link");
    link("../../elsewhere", "gone/deep/out");
    folder.removeAll(QStringLiteral("gone"));
    EXPECT_EQ(folder.names({}), QStringList(QStringLiteral("kept")));
    EXPECT_THROW(folder.removeAll(QStringLiteral(".")), PeloraError);
    EXPECT_TRUE(folder.isFile(QStringLiteral("kept/file")));
    EXPECT_TRUE(Folder(m_temporary.path()).exists(QStringLiteral("elsewhere")));
}

TEST_F(Files, ReadsOnlyRegularFilesOfABearableSize)
{
    ASSERT_EQ(mkfifo(QFile::encodeName(folder.path() + QStringLiteral("/pipe.png")).constData(), 0600), 0);
    folder.write(QStringLiteral("large"), QByteArray(100, 'x'));
    EXPECT_THROW(folder.read(QStringLiteral("pipe.png")), PeloraError);
    EXPECT_THROW(folder.copy(folder.path() + QStringLiteral("/pipe.png"), {}), PeloraError);
    EXPECT_THROW(sha256(folder.path()), PeloraError);
    EXPECT_THROW(folder.read(QStringLiteral("large"), 99), FileError);
    EXPECT_EQ(folder.read(QStringLiteral("large"), 100).size(), 100);
}

TEST_F(Files, AFinishedFileNeverReplacesAnother)
{
    link("nowhere", "dangling");
    folder.write(QStringLiteral("taken"), "old");
    folder.makeFolder(QStringLiteral("folder"));
    {
        NewFile file = fileWith("new");
        for (const char16_t *taken : {u"taken", u"dangling", u"folder"})
            EXPECT_FALSE(folder.place(file, QString::fromUtf16(taken)));
        EXPECT_FALSE(folder.move(QStringLiteral("taken"), QStringLiteral("dangling")));
        EXPECT_TRUE(folder.place(file, QStringLiteral("folder/free")));
        NewFile dropped = fileWith("dropped");
    }
    EXPECT_EQ(folder.read(QStringLiteral("taken")), "old");
    EXPECT_EQ(folder.read(QStringLiteral("folder/free")), "new");
    EXPECT_EQ(folder.names({}).size(), 3);
}

TEST_F(Files, WritersRacingForOneNameGetOneEach)
{
    std::vector<std::jthread> writers;
    for (int writer = 0; writer < 4; ++writer) {
        writers.emplace_back([this, writer] {
            for (int i = 0; i < 25; ++i) {
                NewFile file = fileWith(QByteArray::number(writer * 25 + i));
                folder.placeNumbered(file, [](int number) { return QStringLiteral("result-%1").arg(number); });
            }
        });
    }
    writers.clear();
    QSet<QByteArray> contents;
    for (int number = 1; number <= 100; ++number)
        contents.insert(folder.read(QStringLiteral("result-%1").arg(number)));
    EXPECT_EQ(contents.size(), 100);
}

// Some file systems can neither refuse to replace while renaming nor link.
TEST_F(Files, NothingIsReplacedOnSimplerFileSystemsEither)
{
    const auto without = [](std::initializer_list<quint32> calls, quint32 answer = SECCOMP_RET_ERRNO | EINVAL) {
        std::vector<sock_filter> program{BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr))};
        for (const quint32 call : calls) {
            program.push_back(BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, call, 0, 1));
            program.push_back(BPF_STMT(BPF_RET | BPF_K, answer));
        }
        program.push_back(BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW));
        const sock_fprog filter{static_cast<unsigned short>(program.size()), program.data()};
        return prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 && prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &filter) == 0;
    };
    const auto works = [&] {
        folder.write(QStringLiteral("taken"), "old");
        NewFile file = fileWith("new");
        const bool placed = !folder.place(file, QStringLiteral("taken")) && folder.place(file, QStringLiteral("free"));
        const bool moved = !folder.move(QStringLiteral("free"), QStringLiteral("taken"))
            && folder.move(QStringLiteral("free"), QStringLiteral("moved"));
        const bool right = folder.read(QStringLiteral("taken")) == "old" && folder.read(QStringLiteral("moved")) == "new";
        folder.remove(QStringLiteral("moved"));
        folder.makeFolder(QStringLiteral("a/b"));
        folder.makeFolder(QStringLiteral("full/c"));
        const bool folders = !folder.move(QStringLiteral("a"), QStringLiteral("full"))
            && !folder.move(QStringLiteral("a"), QStringLiteral("taken")) && folder.move(QStringLiteral("a"), QStringLiteral("d"))
            && folder.exists(QStringLiteral("d/b")) && folder.exists(QStringLiteral("full/c"));
        folder.removeAll(QStringLiteral("d"));
        folder.removeAll(QStringLiteral("full"));
        return placed && moved && right && folders && folder.names({}).size() == 1;
    };
    EXPECT_EXIT(std::_Exit(without({SYS_renameat2}) && works() ? 0 : 1), testing::ExitedWithCode(0), "");
    EXPECT_EXIT(std::_Exit(without({SYS_renameat2, SYS_linkat}) && works() ? 0 : 1), testing::ExitedWithCode(0), "");

    const auto killedWhileRenaming = [&] {
        prctl(PR_SET_DUMPABLE, 0);
        if (without({SYS_renameat2, SYS_linkat}) && without({SYS_renameat}, SECCOMP_RET_KILL_PROCESS))
            folder.move(QStringLiteral("taken"), QStringLiteral("free"));
    };
    EXPECT_EXIT(killedWhileRenaming(), testing::KilledBySignal(SIGSYS), "");
    EXPECT_TRUE(folder.move(QStringLiteral("taken"), QStringLiteral("free"))) << "nothing is left in the way";
}

TEST_F(Files, AFullDiskRuinsNothing)
{
    folder.write(QStringLiteral("settings"), "good");
    const QString large = m_temporary.filePath(QStringLiteral("outside"));
    Folder(m_temporary.path()).write(QStringLiteral("outside"), QByteArray(3 << 20, 'x'));
    {
        const FullDisk full(2 << 20);
        EXPECT_THROW(folder.write(QStringLiteral("settings"), QByteArray(3 << 20, 'y')), FileError);
        EXPECT_THROW(folder.copy(large, {}), FileError);
        QString checksum;
        EXPECT_THROW(folder.copy(large, {}, {}, &checksum), FileError);
    }
    EXPECT_EQ(folder.read(QStringLiteral("settings")), "good");
    EXPECT_EQ(folder.names({}).size(), 1);
}

TEST_F(Files, CopiesWithChecksumAndDate)
{
    QByteArray contents(40 << 20, Qt::Uninitialized);
    for (qsizetype i = 0; i < contents.size(); ++i)
        contents[i] = char(i * 31 + i / 4096);
    Folder(m_temporary.path()).write(QStringLiteral("outside"), contents);
    const QString source = m_temporary.filePath(QStringLiteral("outside"));
    std::filesystem::last_write_time(
        QFile::encodeName(source).constData(), std::filesystem::file_time_type::clock::now() - std::chrono::hours(48));
    link("../outside", "link");

    QString checksum;
    NewFile hashed = folder.copy(folder.path() + QStringLiteral("/link"), {}, {}, &checksum);
    NewFile plain = folder.copy(source, {});
    ASSERT_TRUE(folder.place(hashed, QStringLiteral("hashed")) && folder.place(plain, QStringLiteral("plain")));
    EXPECT_EQ(folder.read(QStringLiteral("hashed")), contents);
    EXPECT_EQ(folder.read(QStringLiteral("plain")), contents);
    EXPECT_EQ(checksum, sha256(source));
    EXPECT_LT(folder.info(QStringLiteral("plain"))->modified, Date::now() + -47 * 3600.0);

    std::stop_source stop;
    stop.request_stop();
    EXPECT_THROW(folder.copy(source, {}, stop.get_token()), Cancelled);
    EXPECT_THROW(folder.copy(source, {}, stop.get_token(), &checksum), Cancelled);
    EXPECT_THROW(sha256(source, stop.get_token()), Cancelled);
    EXPECT_EQ(folder.names({}).size(), 3);
}

TEST_F(Files, ChecksumIsThePlainDigestInLowerCase)
{
    folder.write(QStringLiteral("empty"), {});
    folder.write(QStringLiteral("abc"), "abc");
    EXPECT_EQ(sha256(folder.absolute(QStringLiteral("empty"))),
        QStringLiteral("e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855"));
    EXPECT_EQ(sha256(folder.absolute(QStringLiteral("abc"))),
        QStringLiteral("ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"));
}

TEST_F(Files, WhatAKilledProcessLeftIsRemovedAndNothingElse)
{
    EXPECT_EXIT(
        {
            NewFile lost = fileWith("lost");
            raise(SIGKILL);
        },
        testing::KilledBySignal(SIGKILL), "");
    folder.write(QStringLiteral(".pelora"), "kept");
    NewFile current = fileWith("current");
    ASSERT_EQ(folder.names({}).size(), 3);
    folder.removeLeftovers({});
    EXPECT_EQ(folder.names({}).size(), 2);
    EXPECT_TRUE(folder.place(current, QStringLiteral("placed")));
}

TEST_F(Files, LocationsAreComparedByWholePartsWithLinksResolved)
{
    folder.makeFolder(QStringLiteral("a/b"));
    folder.makeFolder(QStringLiteral("a/bc"));
    link("a/b", "link");
    const auto at = [&](const char16_t *relative) { return folder.path() + QString::fromUtf16(relative); };
    EXPECT_TRUE(liesIn(at(u"/a/b"), at(u"/a/b/")));
    EXPECT_TRUE(liesIn(at(u"/a/b/not/there"), at(u"/a/b")));
    EXPECT_TRUE(liesIn(at(u"/link/x"), at(u"/a/b")));
    EXPECT_TRUE(liesIn(at(u"/a/b"), at(u"/link")));
    EXPECT_FALSE(liesIn(at(u"/a/bc"), at(u"/a/b")));
    EXPECT_FALSE(liesIn(at(u"/a/b/../bc"), at(u"/a/b")));
    EXPECT_FALSE(liesIn(at(u"/a"), at(u"/a/b")));
    EXPECT_TRUE(liesIn(at(u""), QStringLiteral("/")));
}
