/*
 * Trims and joins generated tones through SoundEdits and checks the asset that each edit adds: its
 * file name, length, loudness at chosen moments, lineage and recorded usage. Refused or failed
 * edits must leave the asset rows and the usage list as they were. For a full disk and a sudden
 * kill, a test starts a child process that calls become, which replaces the child with this same
 * program running one DISABLED_ test. The parent then judges how the child ended and, after the
 * kill, opens the workspace that was left behind.
 */
#include "audio/sound_edits.h"
#include "intake/local_media_test.h"
#include "support/faults.h"

#include <QStorageInfo>

#include <unistd.h>

#include <csignal>

namespace {

class SoundEditsTest : public LocalMediaTest {
protected:
    QUuid addTone(const QString &name, double seconds, double volume = 0.5, const Project *project = nullptr)
    {
        return add(name, MediaType::audio, tone(seconds, volume), project);
    }
    QCoro::Task<QUuid> trim(const QUuid &id, double from, double to) { return edits.trimSound(id, from, to, 0, 0, false); }

    SoundEdits edits{store};
};

} // namespace

TEST_F(SoundEditsTest, ATrimIsANewSoundInTheSameProject)
{
    const Project *project = insert(Project("Rome", "Rome-1"));
    // The first 0.9 seconds are silent and the trim starts at 1, so a result cut from the start of
    // the file would have no level at 0.25.
    const QUuid source = add("Bird song.wav", MediaType::audio, tone(3) + "-af volume=0:enable=lt(t\\,0.9)", project);
    QCoro::Task<QUuid> trimming = edits.trimSound(source, 1, 2.5, 0.5, -1, true);
    // The task has begun before it is awaited: the edit already counts as a local operation here.
    EXPECT_EQ(store.localOperations(), 1);
    const Asset &made = asset(waited(std::move(trimming)));

    EXPECT_EQ(made.localFilePath, "Rome-1/generated/Bird-song-trimmed-001.m4a");
    EXPECT_EQ(made.originalFilename, made.filename());
    EXPECT_EQ(made.thumbnailFilePath, "Rome-1/thumbnails/" + uuidText(made.id) + ".jpg");
    EXPECT_EQ(made.projectID, project->id);
    EXPECT_EQ(made.type(), MediaType::audio);
    EXPECT_EQ(made.sourceTypeRaw, "generated");
    EXPECT_NEAR(made.duration.value_or(0), 1.5, 0.03);
    // At 0.25 the fade-in of 0.5 seconds is halfway, so the tone of 50 stands at 25. The -1 gives
    // no fade at the end: 1.45 is still at 50.
    expectLevels(made.id, {0.25, 0.6, 1.45}, {25, 50, 50});
    EXPECT_EQ(lineage(made.id), "trimmedFrom Bird song.wav");
    EXPECT_EQ(usage, QStringList("sound.trim"));
    expectWhole();
}

TEST_F(SoundEditsTest, EditsOfOneSoundAtOnceGetNamesOfTheirOwn)
{
    const QUuid source = addTone(QString(80, u'a') + "-001.wav", 10);
    // The three trims are started before the first is awaited, so a name can't be chosen by
    // looking at finished edits alone.
    std::vector<QCoro::Task<QUuid>> trims;
    for (const double from : {0.0, 9.8, 0.1}) // 10 - 9.8 is less than 0.2
        trims.push_back(trim(source, from, from + 0.2));
    QSet<QString> names;
    for (QCoro::Task<QUuid> &trimming : trims)
        names << asset(waited(std::move(trimming))).filename();
    // The stem is shortened to make room for the suffix: 72 letters and the 8 characters of
    // "-trimmed" make 80. Which trim gets which number is left open, hence the sets.
    const QString name = QString(72, u'a') + "-trimmed-00%1.m4a";
    EXPECT_EQ(names, QSet<QString>({name.arg(1), name.arg(2), name.arg(3)}));
    expectWhole();
}

TEST_F(SoundEditsTest, JoinsWithPausesOrCrossfades)
{
    const QUuid loud = addTone("loud.mp3", 2);
    const QUuid silent = addTone("silent.wav", 1, 0, insert(Project("Rome", "Rome-1")));
    const QUuid low = addTone("low.wav", 1, 0.2);

    const Asset &paused = asset(waited(edits.joinSounds({low, loud, low}, SoundJoinGap::pause, false)));
    // 1 + 2 + 1 seconds of sound and two pauses of one second make 6. The same sound may appear
    // twice in a join.
    EXPECT_NEAR(paused.duration.value_or(0), 6, 0.03);
    expectLevels(paused.id, {0.97, 1.05, 1.95, 2.03, 3.97, 4.05, 5.03}, {20, 0, 0, 48, 48, 0, 20});
    EXPECT_EQ(lineage(paused.id), "joinedFrom low.wav, joinedFrom loud.mp3, joinedFrom low.wav");

    // The short one in the middle gives half a second to each side.
    const Asset &faded = asset(waited(edits.joinSounds({loud, silent, low}, SoundJoinGap::longCrossfade, true)));
    // The first sound gives the name, and the project of the middle one isn't taken over.
    EXPECT_EQ(faded.localFilePath, "Inbox/generated/loud-joined-001.m4a");
    EXPECT_NEAR(faded.duration.value_or(0), 3, 0.03);
    // The 4 seconds lose two overlaps of 0.5. The seams run from 1.5 to 2 and from 2 to 2.5; in
    // their middles, against silence, 48 falls to 24 and 20 to 10.
    expectLevels(faded.id, {1.45, 1.75, 2.25, 2.9}, {48, 24, 10, 20});
    EXPECT_EQ(usage, QStringList(2, "sound.join"));
    expectWhole();
}

TEST_F(SoundEditsTest, WhatIsRefusedOrFailsLeavesNothing)
{
    const QUuid sound = addTone("a.wav", 1);
    const QUuid tiny = addTone("tiny.wav", 0.1);
    const QUuid clip = add("clip.mp4", MediaType::video, tone(0.3));
    // Raw 8-bit samples without a header, under the name of a WAV file.
    const QUuid damaged = add("damaged.wav", MediaType::audio, tone(0.3, 0) + "-f u8");
    const QUuid trashed = addTone("trashed.wav", 0.3);
    trash(trashed);
    const auto join = [&](const QList<QUuid> &ids) { return failureOf(edits.joinSounds(ids, SoundJoinGap::none, false)); };

    for (const QUuid &id : {clip, trashed, QUuid()}) {
        // The range from 0 to 0 is too short as well, so this message shows that the kind of item
        // is checked before the length.
        EXPECT_EQ(failureOf(trim(id, 0, 0)), "Choose a sound to trim.");
        EXPECT_EQ(join({sound, id}), "Choose two or more sounds to join.");
    }
    EXPECT_EQ(join({sound}), "Choose two or more sounds to join.");
    EXPECT_EQ(join({sound, damaged}), "“damaged.wav” has no sound to join.");
    EXPECT_EQ(failureOf(trim(damaged, 0, 1)), "This file could not be read.");
    // What counts is the part of the range inside the sound: 2 to 3 lies past the end of one
    // second, and -0.1 to 0.1 leaves 0.1 of the tiny one. NAN must be refused too, although it
    // compares false with every number.
    for (const auto &[id, from, to] : {std::tuple(sound, 0.0, 0.19), {sound, 2, 3}, {sound, 0, NAN}, {tiny, -0.1, 0.1}})
        EXPECT_EQ(failureOf(trim(id, from, to)), "Keep at least a fifth of a second.") << from << ' ' << to;

    // Started before the backup and finished during it, this trim must be refused at its end as
    // well.
    QCoro::Task<QUuid> overtaken = trim(sound, 0, 1);
    store.library()->setBackingUp(true);
    // These two orders are wrong in themselves, so the backup has to be checked before anything
    // else.
    EXPECT_EQ(failureOf(trim(clip, 0, 0)), backingUp);
    EXPECT_EQ(join({}), backingUp);
    EXPECT_EQ(failureOf(std::move(overtaken)), backingUp);
    store.library()->setBackingUp(false);

    LibraryStore none;
    EXPECT_EQ(failureOf(SoundEdits(none).trimSound(sound, 0, 1, 0, 0, false)), "Workspace unavailable.");
    // The temporary SoundEdits is destroyed at the end of this statement while its task is still
    // pending. The task must then end with Lifetime::Gone instead of using the dead object.
    QCoro::Task<QUuid> quit = SoundEdits(store).trimSound(sound, 0, 1, 0, 0, false);
    EXPECT_THROW(waited(std::move(quit)), Lifetime::Gone);
    // The five are the sources added above; the trashed one keeps its row.
    EXPECT_EQ(store.tables().assets.rows().size(), 5);
    EXPECT_EQ(usage, QStringList());
    expectWhole();
}

// Threads don't survive a fork, so the process that a test ends, or keeps short of space, runs a disabled test as a program.
static void become(const char *test, const QString &workspace)
{
    qputenv("EDIT_WORKSPACE", QFile::encodeName(workspace));
    // Temporary files go beside the workspace, and so onto the small disk when the workspace is
    // there.
    qputenv("TMPDIR", QFile::encodeName(QFileInfo(workspace).path()));
    const QByteArray program = QFile::encodeName(QCoreApplication::applicationFilePath());
    const QByteArray filter = QByteArray("--gtest_filter=*.DISABLED_") + test;
    // On success this doesn't return, and the environment set above is handed on. Without the
    // flag, GoogleTest would skip the test because of its DISABLED_ prefix.
    execl(program.constData(), program.constData(), "--gtest_also_run_disabled_tests", filter.constData(), nullptr);
    ADD_FAILURE() << "The program doesn't start";
}

TEST_F(SoundEditsTest, DISABLED_FillsTheDisk)
{
    waited(store.openWorkspace(qEnvironmentVariable("EDIT_WORKSPACE")));
    const QUuid sound = add("noise.wav", MediaType::audio, "-f lavfi -i anoisesrc=d=10");
    QFile filler(folder.filePath("filler"));
    ASSERT_TRUE(filler.open(QFile::WriteOnly));
    // About 100,000 bytes stay free. Ten seconds would fit only at 80 kbit/s or less, and noise
    // compresses badly.
    filler.write(QByteArray(QStorageInfo(folder.path()).bytesAvailable() - 100'000, 'x'));
    filler.close();
    EXPECT_EQ(failureOf(trim(sound, 0, 10)), "The disk is full. Free some space and try again.");
    EXPECT_EQ(store.tables().assets.rows().size(), 1);
    expectWhole();
}

TEST_F(SoundEditsTest, AFullDiskLeavesNothing)
{
    const QString disk = folder.filePath("Disk");
    QDir().mkdir(disk);
    EXPECT_TRUE(ChildProcess([&] {
        limitDisk(disk, 8 << 20);
        // The program may start only if the limit of 8 MiB is in force; otherwise it would fill
        // the real disk.
        if (QStorageInfo(disk).bytesTotal() <= 8 << 20) // mounting may not be allowed
            become("FillsTheDisk", disk + "/Pelora");
    }).succeeded());
}

TEST_F(SoundEditsTest, DISABLED_IsKilled)
{
    waited(store.openWorkspace(qEnvironmentVariable("EDIT_WORKSPACE")));
    const QCoro::Task<QUuid> trimming = trim(addTone("a.wav", 20), 0, 20);
    // The trim advances only while events are processed. The first work file shows that it is
    // under way.
    while (QDir(path(workFolder)).isEmpty(QDir::Files))
        QCoreApplication::processEvents();
    // This signal can't be caught, so no destructor or other clean-up runs.
    raise(SIGKILL);
}

TEST_F(SoundEditsTest, AKillLeavesNothing)
{
    const QString workspace = folder.filePath("Killed");
    EXPECT_FALSE(ChildProcess([&] { become("IsKilled", workspace); }).succeeded());
    // A leftover work file proves that the kill came in the middle of the edit; without it the
    // checks below would show little.
    EXPECT_FALSE(QDir(workspace + u'/' + workFolder).isEmpty(QDir::Files));
    // A helper that was just being started holds the workspace for a moment longer.
    EXPECT_TRUE(soon([&] { return failureOf(store.openWorkspace(workspace)).isEmpty(); }));
    EXPECT_EQ(store.tables().assets.rows().size(), 1);
    expectWhole();
}
