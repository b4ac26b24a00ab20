/*
 * Checks how files are deleted by way of a journal in the workspace. stagePurge() lists the paths
 * first and retryPendingPurge() then deletes them, so a pass that was cut short can be finished
 * later. A listed path isn't proof enough: the pass also weighs where the path really leads and
 * whether the callback says that the file is in use. It throws to report files that it kept back
 * or couldn't delete.
 */
#include "base/disk_names.h"
#include "support/faults.h"
#include "workspace/purge_journal.h"
#include "workspace/workspace_files.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <filesystem>

namespace {

const QString journal = u".pelora/pending-purge.json"_s;

class Purge : public testing::Test {
protected:
    Purge() { WorkspaceFiles{root}.prepareInbox(); }

    // Pads the number to three digits, so 1 gives "Inbox/generated/001.png".
    static QString file(int number) { return u"Inbox/generated/%1.png"_s.arg(number, 3, 10, QLatin1Char('0')); }

    // The target is stored as it stands and resolved from the folder that holds the link, while
    // the name is relative to the workspace.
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
    Folder root = WorkspaceFiles::prepare(m_temporary.filePath(u"Pelora"_s)).root;
    PurgeJournal purges{root};
    QStringList used;
    // The list is looked up at each call, so a test changes what is in use just by assigning to
    // it.
    PurgeJournal::InUse inUse = [this](const QString &path) { return used.contains(path); };
};

} // namespace

// On this disk they are two files, whatever letters they have.
TEST_F(Purge, DeletesAFileBesideOneInOtherLetters)
{
    const QString kept = u"Inbox/generated/кот"_s, deleted = u"Inbox/generated/Кот"_s;
    root.write(kept, "picture");
    root.write(deleted, "picture");
    // The list also holds the name with its case folded. Comparing folded names would take the
    // deleted file for the kept one, as they differ only in the case of one letter.
    used = {kept, withoutCase(kept)};
    purges.stagePurge({deleted});
    purges.retryPendingPurge(inUse);
    EXPECT_FALSE(root.exists(deleted));
    EXPECT_TRUE(root.exists(kept));
}

TEST_F(Purge, DeletesWhatNoRecordNames)
{
    // A pass with no journal does nothing and doesn't create one.
    purges.retryPendingPurge(inUse);
    EXPECT_FALSE(root.exists(journal));
    for (int i = 1; i <= 3; ++i)
        root.write(file(i), "picture");
    // Staging adds to what is already listed. The paths come back sorted and without the
    // duplicate.
    purges.stagePurge({file(2), file(1), file(2)});
    purges.stagePurge({file(3), file(4)});
    EXPECT_EQ(purges.pendingCleanupPaths(), (QStringList{file(1), file(2), file(3), file(4)}));
    // Four paths are listed, but the fourth file was never written and doesn't count.
    EXPECT_EQ(purges.leftovers(inUse).count, 3);
    EXPECT_FALSE(purges.leftovers(inUse).areKept);

    used = {file(1)};
    // Now 001 is in use, so only 002 and 003 count as leftovers, and areKept says that something
    // is held back.
    EXPECT_EQ(purges.leftovers(inUse).count, 2);
    EXPECT_TRUE(purges.leftovers(inUse).areKept);
    purges.retryPendingPurge(inUse);
    EXPECT_EQ(root.names(u"Inbox/generated"_s), QStringList{u"001.png"_s});
    // The file in use is struck from the journal too, so later passes don't come back to it.
    EXPECT_EQ(root.read(journal), "[]");
}

TEST_F(Purge, TheJournalOfAStrangerDeletesNothingElse)
{
    const QString live = u"Inbox/generated/live.png"_s;
    const QString letter = m_temporary.filePath(u"letter"_s);
    Folder(m_temporary.path()).write(u"letter"_s, "private");
    root.write(live, "picture");
    root.write(u".pelora/library.store"_s, "records");
    root.makeFolder(u".Pelora"_s); // the same folder, where case is ignored
    root.write(u".Pelora/library.store"_s, "records");
    // These links make paths that look as if they lay in the workspace but lead to the inbox, the
    // library's own folder or outside. A check of the text alone would let them through.
    link("Inbox/generated", "shortcut");
    link(".pelora", "own");
    link("..", "up");
    link("../letter", "letter");
    const QStringList before = root.names({});
    // Only the plain path is known as in use. The two other spellings of it below must be resolved
    // before the callback is asked.
    used = {live};

    const QStringList entries{{}, u"."_s, u"Inbox"_s, u"Inbox/generated/"_s, // folders
        u".pelora"_s, u".pelora/library.store"_s, u"./.pelora//library.store"_s, u"own/library.store"_s,
        u".Pelora/library.store"_s, // the library
        letter, u"../letter"_s, u"Inbox/../../letter"_s, u"up/letter"_s,
        u"letter"_s,                                               // outside
        u"./Inbox//generated/live.png"_s, u"shortcut/live.png"_s}; // in use
    for (const QString &entry : entries) {
        SCOPED_TRACE(entry.toStdString());
        EXPECT_FALSE(purges.canCleanUp(entry, inUse));
    }
    // Staging takes the entries as they come, and the pass does the judging. It reports once and
    // drops them, so the second pass has nothing to say.
    purges.stagePurge(entries);
    EXPECT_EQ(messageOfPass(), u"Some files may still be needed by this workspace. Pelora has kept them safe."_s);
    EXPECT_EQ(messageOfPass(), QString()); // said once

    EXPECT_EQ(Folder(m_temporary.path()).read(u"letter"_s), "private");
    EXPECT_EQ(root.read(live), "picture");
    EXPECT_EQ(root.read(u".pelora/library.store"_s), "records");
    EXPECT_EQ(root.read(u".Pelora/library.store"_s), "records");
    EXPECT_EQ(root.names({}).size(), before.size());
}

TEST_F(Purge, ADamagedJournalDoesNotBlockTheTrash)
{
    Folder(m_temporary.path()).write(u"letter"_s, "[\"Inbox\"]");
    // The journal is in turn cut short, of the wrong shape, a folder that isn't empty, a link to a
    // file outside and a link to nothing. The file outside holds a valid list, so following the
    // link would put the whole inbox up for deletion.
    const std::function<void()> damages[] = {
        [&] { root.write(journal, "[\"Inbox/generated/001.png\""); },
        [&] { root.write(journal, "{\"paths\":[]}"); },
        [&] { root.makeFolder(journal + u"/folder"_s); },
        [&] { link("../../letter", ".pelora/pending-purge.json"); },
        [&] { link("nowhere", ".pelora/pending-purge.json"); },
    };
    int damaged = 0;
    for (const auto &damage : damages) {
        SCOPED_TRACE(damaged);
        damage();
        EXPECT_THROW(purges.leftovers(inUse), PeloraError);
        root.write(file(1), "picture");
        // Reading a damaged journal throws, but staging moves it aside and starts a new one, so
        // the deletion goes ahead.
        purges.stagePurge({file(1)});
        purges.retryPendingPurge(inUse);
        EXPECT_FALSE(root.exists(file(1)));
        // The count grows by one per round, so a journal set aside earlier isn't overwritten by
        // the next.
        EXPECT_EQ(root.names(u".pelora"_s).filter(u".damaged "_s).size(), ++damaged);
        // The next damage needs the name free, as a link can't be created over an existing file.
        root.remove(journal);
    }
    EXPECT_EQ(Folder(m_temporary.path()).read(u"letter"_s), "[\"Inbox\"]");
}

TEST_F(Purge, AFileThatCannotBeDeletedStaysListedAndStopsNothing)
{
    const QString folder = u"Inbox/references"_s;
    root.write(folder + u"/held.png"_s, "picture");
    root.write(file(1), "picture");
    const auto allow = [&](const QString &path, int mode) {
        std::filesystem::permissions(QFile::encodeName(root.path() + u'/' + path).toStdString(), std::filesystem::perms(mode));
    };
    // Deleting a file takes write permission on its folder, not on the file. This folder refuses
    // it, while the two below are opened so that a process without privileges can delete and keep
    // the journal there.
    allow(folder, 0555);
    allow(u"Inbox/generated"_s, 0777);
    allow(u".pelora"_s, 0777);
    {
        // A privileged user isn't bound by permission bits, so the privileges are given up until
        // the end of this block.
        const NoPrivileges other;
        purges.stagePurge({file(1), folder + u"/held.png"_s});
        // The failure is reported only after the other file is gone, and just the held one stays
        // listed for the next pass.
        EXPECT_TRUE(messageOfPass().startsWith(u"The items were removed from Trash, but some files are still on disk."_s));
        EXPECT_FALSE(root.exists(file(1)));
        EXPECT_EQ(purges.pendingCleanupPaths(), QStringList{folder + u"/held.png"_s});
        EXPECT_EQ(purges.leftovers(inUse).count, 1);
    }
    allow(folder, 0755);
    EXPECT_EQ(messageOfPass(), QString());
    EXPECT_TRUE(root.names(folder).isEmpty());
}

TEST_F(Purge, KilledAtAnyMomentItIsFinishedLater)
{
    // Of the 50 files the 25 with odd numbers are to go and the 25 with even ones are in use. All
    // of them are staged, so the pass itself must tell them apart.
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
        // The kill comes after 0 to 4,500 microseconds, to strike at different stages of staging
        // and deleting.
        usleep(useconds_t(500 * round));
        emptying.kill();

        // This must be asked before the next line empties the journal. Once paths were listed, the
        // second pass has to finish and leave 25 files. If none are listed, either staging never
        // took effect and all 50 remain, or the pass was already complete and 25 do.
        const bool wasStaged = root.exists(journal) && !purges.pendingCleanupPaths().isEmpty();
        purges.retryPendingPurge(inUse);
        const qsizetype left = root.names(u"Inbox/generated"_s).size();
        EXPECT_TRUE(left == used.size() || (!wasStaged && left == used.size() + staged.size())) << left;
        for (const QString &path : used)
            ASSERT_TRUE(root.isFile(path));
    }
}
