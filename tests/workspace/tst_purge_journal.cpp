#include "support/faults.h"
#include "workspace/purge_journal.h"
#include "workspace/workspace_files.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <filesystem>

namespace {

const QString journal = QStringLiteral(".pelora/pending-purge.json");

class Purge : public testing::Test {
protected:
    Purge() { WorkspaceFiles{root}.prepareInbox(); }

    static QString file(int number) { return QStringLiteral("Inbox/generated/%1.png").arg(number, 3, 10, QLatin1Char('0')); }

    void link(const char *to, const char *name) const
    {
        std::filesystem::create_symlink(to, QFile::encodeName(root.path() + u'/').toStdString() + name);
    }

    QString messageOfPass() const
    {
        try {
            purges.retryPendingPurge(inUse);
            return {};
        } catch (const PeloraError &error) {
            return error.message();
        }
    }

    QTemporaryDir m_temporary;
    Folder root = WorkspaceFiles::prepare(m_temporary.filePath(QStringLiteral("Pelora"))).root;
    PurgeJournal purges{root};
    QStringList used;
    PurgeJournal::InUse inUse = [this](const QString &path) { return used.contains(path); };
};

} // namespace

TEST_F(Purge, DeletesWhatNoRecordNames)
{
    purges.retryPendingPurge(inUse);
    EXPECT_FALSE(root.exists(journal));
    for (int i = 1; i <= 3; ++i)
        root.write(file(i), "picture");
    purges.stagePurge({file(2), file(1), file(2)});
    purges.stagePurge({file(3), file(4)});
    EXPECT_EQ(purges.pendingCleanupPaths(), (QStringList{file(1), file(2), file(3), file(4)}));
    EXPECT_TRUE(purges.canRetryFileCleanup(inUse));

    used = {file(1)};
    purges.retryPendingPurge(inUse);
    EXPECT_EQ(root.names(QStringLiteral("Inbox/generated")), QStringList{QStringLiteral("001.png")});
    EXPECT_EQ(root.read(journal), "[]");
    EXPECT_FALSE(purges.canRetryFileCleanup(inUse));
}

TEST_F(Purge, TheJournalOfAStrangerDeletesNothingElse)
{
    const QString live = QStringLiteral("Inbox/generated/live.png");
    const QString letter = m_temporary.filePath(QStringLiteral("letter"));
    Folder(m_temporary.path()).write(QStringLiteral("letter"), "private");
    root.write(live, "picture");
    root.write(QStringLiteral(".pelora/library.store"), "records");
    link("Inbox/generated", "shortcut");
    link(".pelora", "own");
    link("..", "up");
    link("../letter", "letter");
    const QStringList before = root.names({});
    used = {live};

    const QStringList entries{{}, QStringLiteral("."), QStringLiteral("Inbox"), QStringLiteral("Inbox/generated/"), // folders
        QStringLiteral(".pelora"), QStringLiteral(".pelora/library.store"), QStringLiteral("./.pelora//library.store"),
        QStringLiteral("own/library.store"), // the library
        letter, QStringLiteral("../letter"), QStringLiteral("Inbox/../../letter"), QStringLiteral("up/letter"),
        QStringLiteral("letter"),                                                            // outside
        QStringLiteral("./Inbox//generated/live.png"), QStringLiteral("shortcut/live.png")}; // in use
    for (const QString &entry : entries) {
        SCOPED_TRACE(entry.toStdString());
        EXPECT_FALSE(purges.canCleanUp(entry, inUse));
    }
    purges.stagePurge(entries);
    EXPECT_EQ(messageOfPass(), QStringLiteral("Some files may still be needed by this workspace. Pelora has kept them safe."));
    EXPECT_EQ(messageOfPass(), QString()); // said once

    EXPECT_EQ(Folder(m_temporary.path()).read(QStringLiteral("letter")), "private");
    EXPECT_EQ(root.read(live), "picture");
    EXPECT_EQ(root.read(QStringLiteral(".pelora/library.store")), "records");
    EXPECT_EQ(root.names({}).size(), before.size());
}

TEST_F(Purge, ADamagedJournalDoesNotBlockTheTrash)
{
    Folder(m_temporary.path()).write(QStringLiteral("letter"), "[\"Inbox\"]");
    const std::function<void()> damages[] = {
        [&] { root.write(journal, "[\"Inbox/generated/001.png\""); },
        [&] { root.write(journal, "{\"paths\":[]}"); },
        [&] { root.makeFolder(journal + QStringLiteral("/folder")); },
        [&] { link("../../letter", ".pelora/pending-purge.json"); },
        [&] { link("nowhere", ".pelora/pending-purge.json"); },
    };
    int damaged = 0;
    for (const auto &damage : damages) {
        SCOPED_TRACE(damaged);
        damage();
        EXPECT_THROW(purges.pendingCleanupPaths(), PeloraError);
        EXPECT_FALSE(purges.canRetryFileCleanup(inUse));
        root.write(file(1), "picture");
        purges.stagePurge({file(1)});
        purges.retryPendingPurge(inUse);
        EXPECT_FALSE(root.exists(file(1)));
        EXPECT_EQ(root.names(QStringLiteral(".pelora")).filter(QStringLiteral(".damaged ")).size(), ++damaged);
        root.remove(journal);
    }
    EXPECT_EQ(Folder(m_temporary.path()).read(QStringLiteral("letter")), "[\"Inbox\"]");
}

TEST_F(Purge, AFileThatCannotBeDeletedStaysListedAndStopsNothing)
{
    const QString folder = QStringLiteral("Inbox/references");
    root.write(folder + QStringLiteral("/held.png"), "picture");
    root.write(file(1), "picture");
    const auto allow = [&](const QString &path, int mode) {
        std::filesystem::permissions(QFile::encodeName(root.path() + u'/' + path).toStdString(), std::filesystem::perms(mode));
    };
    allow(folder, 0555);
    allow(QStringLiteral("Inbox/generated"), 0777);
    allow(QStringLiteral(".pelora"), 0777);
    {
        const NoPrivileges other;
        purges.stagePurge({file(1), folder + QStringLiteral("/held.png")});
        EXPECT_TRUE(
            messageOfPass().startsWith(QStringLiteral("The items were removed from Trash, but some files are still on disk.")));
        EXPECT_FALSE(root.exists(file(1)));
        EXPECT_EQ(purges.pendingCleanupPaths(), QStringList{folder + QStringLiteral("/held.png")});
        EXPECT_TRUE(purges.canRetryFileCleanup(inUse));
    }
    allow(folder, 0755);
    EXPECT_EQ(messageOfPass(), QString());
    EXPECT_TRUE(root.names(folder).isEmpty());
}

TEST_F(Purge, KilledAtAnyMomentItIsFinishedLater)
{
    QStringList staged;
    for (int i = 0; i < 50; ++i)
        (i % 2 ? staged : used).append(file(i));
    for (int round = 0; round < 10; ++round) {
        for (const QString &path : staged + used)
            root.write(path, "picture");
        ChildProcess emptying([&] {
            purges.stagePurge(staged + used);
            purges.retryPendingPurge(inUse);
        });
        usleep(useconds_t(500 * round));
        emptying.kill();

        const bool wasStaged = root.exists(journal) && !purges.pendingCleanupPaths().isEmpty();
        purges.retryPendingPurge(inUse);
        const qsizetype left = root.names(QStringLiteral("Inbox/generated")).size();
        EXPECT_TRUE(left == used.size() || (!wasStaged && left == used.size() + staged.size())) << left;
        for (const QString &path : used)
            ASSERT_TRUE(root.isFile(path));
    }
}
