#include "../jobs/studio.h"
#include "assistant/assistant.h"
#include "gallery/gallery.h"
#include "model/built_in_models.h"
#include "store/clip_lookups.h"
#include "store/store_test.h"
#include "support/media_files.h"
#include "support/queue_provider.h"
#include "video/video.h"

TEST(SoundJobs, LayTheirSoundUnderTheClipThatTheyName)
{
    const WorkspaceFolder folder;
    makeSound(folder.filePath("made.mp3"));
    const ModelOutput sound{Folder(folder.path()).read("made.mp3"), "audio/mpeg"};
    QueueProvider provider([&](auto...) { return QList{sound}; });
    Studio studio(folder.path(), provider.hosts(), {});
    LibraryStore &store = studio.store;
    Gallery gallery(studio.services.shell, studio.payment.billing(), studio.jobs);
    Assistant assistant(studio.services.shell, studio.payment);
    const Video video(studio.services.shell, studio.payment, assistant, gallery, studio.jobs);
    waited(store.openWorkspace(folder.filePath("Pelora")));
    const QUuid clip = waited(studio.services.import.importOne(makeClip(folder.filePath("walk.mp4")), {}));
    QStringList notices;
    QObject::connect(&store, &LibraryStore::notice, &video, [&](const QString &text) { notices.append(text); });
    const auto clipOfJob = [&](std::optional<QUuid> under) {
        const GenerationRequest request{.model = builtIn().soundEffect.id, .prompt = "Steps", .layUnder = under};
        const QUuid id = studio.jobs.orders().enqueueRequests({request}, {}).first();
        studio.runUntilIdle();
        const GenerationJob &job = *store.tables().jobs.record(id);
        EXPECT_EQ(job.status, "completed") << qPrintable(job.errorMessage.value_or(""));
        return clipWithSound(store.tables(), job);
    };

    EXPECT_FALSE(clipOfJob(std::nullopt));
    EXPECT_FALSE(clipOfJob(QUuid::createUuid()));
    EXPECT_TRUE(clipOfJob(clip));
    QFile::remove(store.workspacePath() + "/Inbox/imported/walk-001.mp4");
    makeSound(store.workspacePath() + "/Inbox/imported/walk-001.mp4");
    EXPECT_FALSE(clipOfJob(clip));
    EXPECT_EQ(notices.join(u'\n').toStdString(),
        "The sound for “walk-001.mp4” is ready: walk-001-with-sound-001.mp4.\n"
        "The sound for “walk-001.mp4” is in the gallery, but it could not be laid under the clip: “walk-001.mp4” has no "
        "picture.");
}
