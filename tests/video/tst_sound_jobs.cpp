/*
 * Runs sound generation jobs against a workspace on disk and checks when their audio is laid under
 * a video clip. The provider answers each job with the same MP3, so the outcome hangs on the clip
 * that a request names in layUnder and on the state of that clip's file. Jobs go through the queue
 * until it is idle, and the tests then look at the asset rows and the notices.
 */
#include "../jobs/studio.h"
#include "assistant/assistant.h"
#include "gallery/gallery.h"
#include "model/built_in_models.h"
#include "store/clip_lookups.h"
#include "store/store_test.h"
#include "store/trash.h"
#include "support/media_files.h"
#include "support/queue_provider.h"
#include "video/video.h"

namespace {

class SoundJobs : public testing::Test {
protected:
    SoundJobs()
    {
        makeSound(folder.filePath("made.mp3"));
        open("Pelora");
        clip = waited(studio.services.import.importOne(makeClip(folder.filePath("walk.mp4")), {}));
    }

    void open(const QString &workspace) { waited(store.openWorkspace(folder.filePath(workspace))); }
    const GenerationJob &run(std::optional<QUuid> under)
    {
        const GenerationRequest request{.model = builtIn().soundEffect.id, .prompt = "Steps", .layUnder = under};
        const QUuid id = studio.jobs.orders().enqueueRequests({request}, {}).first();
        studio.runUntilIdle();
        const GenerationJob &job = *store.tables().jobs.record(id);
        EXPECT_EQ(job.status, "completed") << qPrintable(job.errorMessage.value_or(""));
        return job;
    }
    qsizetype clips() const { return std::ranges::count(store.tables().assets.rows(), MediaType::video, &Asset::type); }

    const WorkspaceFolder folder;
    // The lambda reads made.mp3 only when a job asks for output, so the constructor body can still
    // write it. The provider stands before the studio, which takes its hosts.
    QueueProvider provider{[this](auto...) { return QList{ModelOutput{Folder(folder.path()).read("made.mp3"), "audio/mpeg"}}; }};
    Studio studio{folder.path(), provider.hosts(), {}};
    LibraryStore &store = studio.store;
    Gallery gallery{studio.services.shell, studio.payment.billing(), studio.jobs};
    Assistant assistant{studio.services.shell, studio.payment};
    const Video video{studio.services.shell, studio.payment, assistant, gallery, studio.jobs};
    QUuid clip;
};

} // namespace

TEST_F(SoundJobs, LayTheirSoundUnderTheClipThatTheyName)
{
    QStringList notices;
    QObject::connect(&store, &LibraryStore::notice, &video, [&](const QString &text) { notices.append(text); });
    const auto clipOfJob = [&](std::optional<QUuid> under) { return clipWithSound(store.tables(), run(under)); };
    // Without a clip, or with an id that belongs to no item, the job still completes but lays
    // nothing. Neither case adds a notice, as the text expected below has only two.
    EXPECT_FALSE(clipOfJob(std::nullopt));
    EXPECT_FALSE(clipOfJob(QUuid::createUuid()));
    EXPECT_TRUE(clipOfJob(clip));
    // A file without a picture takes the place of the clip under the same name. The record still
    // says video, so the trouble shows only when the sound is to be laid.
    QFile::remove(store.workspacePath() + "/Inbox/imported/walk-001.mp4");
    makeSound(store.workspacePath() + "/Inbox/imported/walk-001.mp4");
    EXPECT_FALSE(clipOfJob(clip));
    EXPECT_EQ(notices.join(u'\n').toStdString(),
        "The sound for “walk-001.mp4” is ready: walk-001-with-sound-001.mp4.\n"
        "The sound for “walk-001.mp4” is in the gallery, but it could not be laid under the clip: “walk-001.mp4” has no "
        "picture.");
}

TEST_F(SoundJobs, LayItOnceAfterTheNextStartIfTheApplicationEndsBefore)
{
    // The step is swapped for one that ends as if the application had gone. The co_return makes
    // the lambda a coroutine; without it the exception would leave the call itself instead of the
    // task.
    auto &steps = studio.jobs.steps().afterSaving;
    const auto all = std::exchange(steps, {[](JobRun, QList<QUuid>) -> QCoro::Task<> {
        throw Lifetime::Gone();
        co_return;
    }});
    const QUuid id = run(clip).id;
    EXPECT_EQ(clips(), 1);
    // The working step must be back before the workspace is opened again, since that is when the
    // unfinished job is taken up.
    steps = all;
    open("Other");
    open("Pelora");
    Studio::runUntil([&] { return !studio.jobs.queue().hasRecoverableResult(id); });
    studio.runUntilIdle();
    const Asset *made = clipWithSound(store.tables(), *store.tables().jobs.record(id));
    ASSERT_TRUE(made);
    EXPECT_EQ(clips(), 2);

    // What the user has deleted since doesn't come back.
    store.library()->edit([&](Edit &edit) { edit.set(made, &Asset::deletedAt, std::optional(Date::now())); });
    waited(Trash(store).emptyTrash());
    // Saved jobs are gone through once more. The one clip left is the import, so the deleted
    // result was not made again.
    waited(JobRunner(studio.services.shell, studio.payment, studio.jobs.steps()).finishSaved());
    EXPECT_EQ(clips(), 1);
}
