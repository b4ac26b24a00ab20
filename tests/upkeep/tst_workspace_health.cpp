/*
 * Checks the report on a workspace's health and the repairs that follow from it, against real
 * files in a temporary workspace. The tests damage files, hold them or fill the disk, then ask
 * `WorkspaceHealth` for a fresh report and compare its counts and texts. A check does more than
 * read: it marks lost files that memory can still replace, and `retryMetadataSave` depends on that
 * mark. Checks are asynchronous and wait while the library's files are held, which some tests use
 * to change things halfway.
 */
#include "library/disk_test.h"
#include "store/store_test.h"
#include "store/trash.h"
#include "store/unfinished_prompt.h"
#include "support/full_disk.h"
#include "upkeep/workspace_health.h"
#include "workspace/purge_journal.h"

namespace {

using Report = WorkspaceHealthReport;

class WorkspaceHealthTest : public StoreTest {
protected:
    WorkspaceHealthTest()
    {
        // `draft` is constructed before this body runs, so it is there when the workspace opens
        // again.
        reopenAfter([](const Folder &) {}); // which the unfinished prompt takes part in
    }

    // Empty when the check was ended early, by `cancel` or by another workspace.
    std::optional<Report> check() { return waited(health.workspaceHealthReport()); }
    Report report() { return check().value(); }
    // Runs a whole new check at each call, with the marks that this leaves. An unknown `id` gives
    // an empty entry, which looks like one without an issue, so a misspelt name can let a test
    // pass.
    Report::SavedInfo savedInfo(const char *id)
    {
        for (const Report::SavedInfo &info : report().savedInfo) {
            if (info.id == QLatin1String(id))
                return info;
        }
        return {};
    }
    // Opens the workspace again after something has happened to its files.
    void reopenAfter(const std::function<void(const Folder &workspace)> &change)
    {
        // Another workspace is opened first, so that the files change while the store isn't using
        // them and are read afresh by the second `open`.
        open(u"Other"_s);
        change(Folder(folder.filePath(u"Pelora"_s)));
        open();
    }
    void save(const QString &prompt)
    {
        store.prompts().save(prompt);
        waited(store.prompts().saved());
    }
    void generate(const QUuid &assetID, const char *prompt)
    {
        Generation generation;
        generation.id = QUuid::createUuid();
        generation.assetID = assetID;
        generation.prompt = QString::fromUtf8(prompt);
        insert(generation);
    }
    // Leaves a results file in the recovery folder named after the job, which is where the report
    // looks for results that can still be saved.
    void waitWithResult(const GenerationJob *job)
    {
        const QString waiting = u".pelora/recovery/"_s + uuidText(job->id);
        store.library()->workspace().makeFolder(waiting);
        writeFile(waiting + u"/results.json"_s, "[]");
    }

    UnfinishedPrompt draft{store};
    WorkspaceHealth health{store};
};

const QString prompts = u".pelora/prompts.json"_s;
const QString charges = u".pelora/charges.json"_s;
const QString journal = u".pelora/pending-purge.json"_s;

} // namespace

TEST_F(WorkspaceHealthTest, AnEmptyWorkspaceIsWell)
{
    const Report found = report();
    EXPECT_EQ(found.workspace, u"Pelora"_s);
    QStringList titles;
    for (const Report::SavedInfo &info : found.savedInfo)
        titles.append(info.title);
    EXPECT_EQ(
        titles, (QStringList{u"Saved prompts"_s, u"Image reviews"_s, u"Additional spending records"_s, u"Unfinished prompt"_s}));
    EXPECT_EQ(found.attentionCount(), 0);
    EXPECT_FALSE(health.canRetryMetadataSave() || health.canRetryFileCleanup(found) || found.promptScanDeferred);
}

TEST_F(WorkspaceHealthTest, FindsWhatItemsLack)
{
    // `whole` has a prompt, `blank` has one of white space, `lost` has no generation and no file,
    // and `trashed` has no file and is in the Trash.
    const QUuid whole = addAsset(), blank = addAsset(u"Inbox/generated/b.png"_s), lost = addAsset(u"Inbox/imported/b.png"_s),
                trashed = addAsset(u"Inbox/generated/d.png"_s);
    generate(whole, "A fox");
    generate(blank, " \n");
    store.library()->edit([&](Edit &edit) { edit.set(&asset(trashed), &Asset::deletedAt, std::optional(Date::now())); });
    for (const QUuid &id : {lost, trashed})
        store.library()->workspace().remove(asset(id).localFilePath);

    const Report found = report();
    EXPECT_EQ(found.itemCount, 4);
    EXPECT_EQ(found.liveCount, 3);
    // Both names belong to live items, `blank` and `lost`: white space doesn't count as a prompt,
    // and `trashed` is left out. Having a generation at all is enough for details, so `lost` alone
    // lacks them.
    EXPECT_EQ(found.withoutPrompts, (QStringList{u"b.png"_s, u"b.png"_s}));
    EXPECT_EQ(found.withoutDetails, 1);
    ASSERT_EQ(found.missingFiles.size(), 2);
    // The order agrees with the paths and not with the order of adding: `Inbox/generated/d.png`
    // stands before `Inbox/imported/b.png`.
    EXPECT_EQ(found.missingFiles[0].id, trashed);
    EXPECT_TRUE(found.missingFiles[0].inTrash);
    EXPECT_EQ(found.missingFiles[1].path, u"Inbox/imported/b.png"_s);
    // Two missing files and two items without prompts still add up to one area.
    EXPECT_EQ(found.attentionCount(), 1);
}

TEST_F(WorkspaceHealthTest, AFileThatIsJustBeingRenamedIsNotMissing)
{
    const QUuid id = addAsset();
    std::shared_ptr<void> moving = waited(store.library()->holdFiles());
    ASSERT_TRUE(store.library()->workspace().move(asset(id).localFilePath, u"Inbox/b.png"_s));
    // Started between the move on disk and the edit in the library, when the two disagree. The
    // check has to wait for the hold, and by its release the path is right again.
    auto checking = health.workspaceHealthReport();
    store.library()->edit([&](Edit &edit) { edit.set(&asset(id), &Asset::localFilePath, u"Inbox/b.png"_s); });
    moving.reset();
    EXPECT_TRUE(waited(std::move(checking)).value().missingFiles.isEmpty());
}

TEST_F(WorkspaceHealthTest, WhatIsStillInMemoryCanBeSavedAgain)
{
    save(u"A fox"_s);
    save(u"A hare"_s);
    EXPECT_EQ(savedInfo("prompts").count, 2);
    const Folder &workspace = store.library()->workspace();
    // A file that is gone and one that can't be parsed are to be treated alike, as the prompts are
    // still in memory.
    const std::function<void()> losses[] = {
        [&] { workspace.remove(prompts); },
        [&] { workspace.write(prompts, "{"); },
    };
    for (const auto &lose : losses) {
        lose();
        // Nothing has noticed the loss yet. The check inside `savedInfo` finds it and marks the
        // prompts for saving, so the same question gets another answer two lines on.
        EXPECT_FALSE(health.canRetryMetadataSave());
        EXPECT_TRUE(savedInfo("prompts").issue.contains(u"Try Saving Again"_s));
        EXPECT_TRUE(health.canRetryMetadataSave());
        {
            const FullDisk full;
            // A failed attempt must keep the mark, or the next one, with room on the disk, would
            // have nothing to write.
            EXPECT_FALSE(waited(health.retryMetadataSave()));
        }
        EXPECT_TRUE(waited(health.retryMetadataSave()));
        EXPECT_EQ(decodeJson<QList<SavedPrompt>>(workspace.read(prompts)).size(), 2);
        EXPECT_EQ(report().attentionCount(), 0);
    }
}

TEST_F(WorkspaceHealthTest, TheUnfinishedPromptIsNeverMarked)
{
    SavedComposer composer;
    composer.request = encodeJson(GenerationRequest());
    draft.keepComposer(composer);
    waited(draft.written());
    EXPECT_EQ(savedInfo("draft").count, 1);
    writeFile(u".pelora/composer.json"_s, "{");
    // Unlike the prompts, a damaged draft isn't offered for saving again: the advice is a backup,
    // and the check leaves no write pending.
    EXPECT_EQ(savedInfo("draft").issue, u"This saved information couldn’t be opened. Open a workspace backup to recover it."_s);
    EXPECT_FALSE(health.canRetryMetadataSave() || draft.pendingWrite());

    // While paused, the draft is kept in memory and not written, which the report tells as not
    // saved yet. Ending the pause writes it over the damaged file, and the issue goes.
    draft.setPaused(true);
    draft.keepComposer(composer);
    EXPECT_EQ(savedInfo("draft").issue, u"Your unfinished prompt and its settings haven’t been saved yet."_s);
    draft.setPaused(false);
    waited(draft.written());
    EXPECT_EQ(savedInfo("draft").issue, QString());
}

// The costs of what it deletes go into the spending history, so without one the Trash refuses.
TEST_F(WorkspaceHealthTest, WithANewSpendingHistoryTheTrashCanBeEmptiedAgain)
{
    const QUuid id = addAsset();
    store.library()->edit([&](Edit &edit) { edit.set(&asset(id), &Asset::deletedAt, std::optional(Date::now())); });
    reopenAfter([](const Folder &workspace) {
        // The file and its `.previous` are both replaced, so that neither can supply the history.
        // Both turn up at the end under names with `.damaged `, hence the count of 2.
        workspace.write(charges, "[{");
        workspace.write(charges + u".previous"_s, "");
    });
    EXPECT_TRUE(failureOf(Trash(store).emptyTrash()).startsWith(u"Pelora couldn’t open your spending history."_s));
    const Report::SavedInfo info = savedInfo("spending");
    EXPECT_TRUE(info.unreadable && !info.issue.isEmpty());
    // Saving again is no cure here, since the history couldn't be read and memory has nothing to
    // put in its place.
    EXPECT_FALSE(waited(health.retryMetadataSave()));

    {
        const FullDisk full;
        // The new start fails for want of space and the issue stays, but the wish is remembered:
        // the retry below succeeds without a second `startAnew`, where the one above failed.
        EXPECT_TRUE(failureOf(health.startAnew(info.id)).contains(u"couldn’t be saved"_s));
    }
    EXPECT_FALSE(savedInfo("spending").issue.isEmpty());
    EXPECT_TRUE(waited(health.retryMetadataSave()));
    EXPECT_EQ(waited(Trash(store).emptyTrash()), 1);
    EXPECT_EQ(store.library()->workspace().names(u".pelora"_s).filter(u".damaged "_s).size(), 2);
    EXPECT_EQ(report().attentionCount(), 0);
}

TEST_F(WorkspaceHealthTest, EditsThatAFullDiskHoldsBackAreNotSaved)
{
    const QUuid id = addAsset();
    {
        const FullDisk full;
        // The edit can't be written, so the library holds it in memory instead of throwing it
        // away.
        store.library()->editOrHold([&](Edit &edit) { edit.set(&asset(id), &Asset::rating, std::optional<qint64>(3)); });
        // Held edits have an entry of their own beside the usual four, and it disappears once they
        // are saved.
        EXPECT_EQ(report().savedInfo.size(), 5);
        EXPECT_EQ(report().attentionCount(), 1);
        EXPECT_TRUE(health.canRetryMetadataSave());
        EXPECT_FALSE(waited(health.retryMetadataSave()));
    }
    EXPECT_TRUE(waited(health.retryMetadataSave()));
    EXPECT_FALSE(store.library()->holdsEdits() || health.canRetryMetadataSave());
    EXPECT_EQ(report().savedInfo.size(), 4);
}

TEST_F(WorkspaceHealthTest, RemovesTheFilesThatTheTrashLeftBehind)
{
    const QUuid used = addAsset();
    const Folder &workspace = store.library()->workspace();
    for (const auto &file : {u"Inbox/1.png"_s, u"Inbox/2.png"_s})
        workspace.write(file, "x");
    // Of the four paths, two can be removed, one has no file and one still belongs to an asset.
    // The count is therefore 2, and the asset's file is the reason for the text about files that
    // are still needed.
    PurgeJournal(workspace).stagePurge({u"Inbox/1.png"_s, u"Inbox/2.png"_s, u"Inbox/gone.png"_s, asset(used).localFilePath});
    Report found = report();
    EXPECT_EQ(found.cleanupCount, 2);
    EXPECT_EQ(found.cleanupIssue, u"Some files may still be needed by this workspace. Pelora has kept them safe."_s);
    EXPECT_TRUE(health.canRetryFileCleanup(found));

    // A backup may be copying these files, so removal is refused until it ends, both by the
    // question beforehand and by the call itself.
    store.library()->setBackingUp(true);
    EXPECT_FALSE(health.canRetryFileCleanup(found));
    EXPECT_TRUE(failureOf(health.retryPendingPurge()).contains(u"backing up"_s));
    EXPECT_TRUE(workspace.exists(u"Inbox/1.png"_s));
    store.library()->setBackingUp(false);

    waited(health.retryPendingPurge());
    EXPECT_FALSE(workspace.exists(u"Inbox/1.png"_s) || workspace.exists(u"Inbox/2.png"_s));
    EXPECT_TRUE(workspace.exists(asset(used).localFilePath));
    // The journal is settled as a whole: the asset's file stays on disk and yet no longer asks for
    // attention.
    EXPECT_EQ(report().attentionCount(), 0);

    // With an unreadable journal nobody knows what to remove, so the issue is reported but no
    // retry is offered.
    workspace.write(journal, "{");
    found = report();
    EXPECT_EQ(found.cleanupIssue,
        u"Pelora couldn’t check which files still need to be removed. If this keeps happening, contact support."_s);
    EXPECT_FALSE(health.canRetryFileCleanup(found));
    EXPECT_EQ(found.attentionCount(), 1);
}

TEST_F(WorkspaceHealthTest, CountsTheResultsThatCanBeSaved)
{
    // Four jobs have results waiting, a fifth has failed without any, and `notes` isn't the name
    // of a job. The total of 2 shows that results on disk aren't enough: the status of the job
    // decides as well.
    for (const QLatin1String status : {JobStatus::failed, JobStatus::cancelled, JobStatus::completed, JobStatus::generating})
        waitWithResult(addJob(status));
    addJob(JobStatus::failed);
    writeFile(u".pelora/recovery/notes"_s);
    EXPECT_EQ(report().recoverableResults, 2);
}

TEST_F(WorkspaceHealthTest, LeavesPromptsAloneDuringAnImport)
{
    // The import lasts as long as this object, so it must stay in scope for both reports.
    const auto importing = store.begin(LibraryStore::Work::Import);
    EXPECT_TRUE(report().promptScanDeferred);
    addAsset();
    EXPECT_TRUE(report().promptScanDeferred);
}

TEST_F(WorkspaceHealthTest, AnotherWorkspaceEndsTheCheckAndIsNotMarked)
{
    save(u"A fox"_s);
    store.library()->workspace().remove(prompts);
    std::shared_ptr<void> hold = waited(store.library()->holdFiles()); // for which the check waits
    // Begins while the hold is in place and so is still waiting when the other workspace opens. It
    // then ends without a report, and the missing prompts of the first workspace mustn't mark the
    // second as unsaved.
    auto checking = health.workspaceHealthReport();
    open(u"Other"_s);
    hold.reset();
    EXPECT_FALSE(waited(std::move(checking)).has_value());
    EXPECT_FALSE(store.hasUnsavedMetadata());

    checking = health.workspaceHealthReport();
    health.cancel();
    EXPECT_FALSE(waited(std::move(checking)).has_value());
    // `cancel` ends the check that is running and doesn't prevent the next one.
    EXPECT_TRUE(check().has_value());
}

using UnpluggedWorkspace = DiskTest;

TEST_F(UnpluggedWorkspace, IsNotCalledHealthy)
{
    EXPECT_TRUE(withDisk([&](UnpluggableDisk &disk) {
        LibraryStore store;
        WorkspaceHealth health(store);
        waited(store.openWorkspace(workspace()));
        EXPECT_TRUE(waited(health.workspaceHealthReport()).has_value());
        disk.unplug(false);
        // Asked twice, so that a first failure can't leave something behind that makes the second
        // check succeed.
        for (int time = 0; time < 2; ++time)
            EXPECT_EQ(failureOf(health.workspaceHealthReport()), DiskGone().message());
        disk.plugIn();
        expectDisk(*store.library());
        EXPECT_TRUE(waited(health.workspaceHealthReport()).has_value());
    }).succeeded());
}
