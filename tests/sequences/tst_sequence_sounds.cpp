#include "sequence_test.h"
#include "sequences/sequence_sounds_view_model.h"
#include "support/media_files.h"

namespace {

class SequenceSoundsTest : public SequenceTest {
protected:
    SequenceSoundsTest() { addClips("AB"); } // ten seconds

    void lay(const QUuid &soundID, const SequenceSound &look = {})
    {
        sequences.changeSequence(id, "Lay", [&](SequenceDraft &draft) {
            SequenceSound sound = look;
            sound.id = QUuid::createUuid();
            sound.assetID = soundID;
            draft.sounds.append(sound);
        });
    }
    const SequenceBedRow &shown(int row = 0) { return rows.values()[row]; }
    size_t steps() const { return store.library()->history().undo().size(); }
    // "0.5 at 2, 1 at 5": how loud each sound is, and when it begins
    std::string saved() const
    {
        QStringList sounds;
        for (const SequenceSound &sound : row().sounds())
            sounds.append(u"%1 at %2"_s.arg(sound.volume).arg(sound.at));
        return sounds.join(u", "_s).toStdString();
    }

    LocalMedia local{store};
    SequenceSoundsViewModel sounds{services.shell, local, open};
    ValueList<SequenceBedRow> &rows = *static_cast<ValueList<SequenceBedRow> *>(sounds.rows());
};

} // namespace

TEST_F(SequenceSoundsTest, TheLaneShowsWhatPlays)
{
    struct Case {
        std::optional<double> seconds;
        SequenceSound look;
        double start;
        double length;
    };
    const Case cases[] = {{4, {.at = 2}, 0.2, 0.4}, {4, {.start = 1, .end = 3}, 0, 0.2}, {4, {.end = 9}, 0, 0.4},
        {4, {.start = 5}, 0, 0}, {4, {.start = 3, .end = 2}, 0, 0}};
    for (const Case &bed : cases)
        lay(add("a.wav", bed.seconds, MediaType::audio), bed.look);
    for (int i = 0; i < int(std::size(cases)); ++i) {
        EXPECT_NEAR(shown(i).startShare, cases[i].start, 1e-9) << i;
        EXPECT_NEAR(shown(i).lengthShare, cases[i].length, 1e-9) << i;
    }
    EXPECT_EQ(shown().name, "a.wav");
    EXPECT_EQ(shown().start, "2.0 s");
    EXPECT_EQ(shown().symbol, "waveform");
}

TEST_F(SequenceSoundsTest, AGestureIsSavedOnceAtItsEnd)
{
    lay(add("a.wav", 4, MediaType::audio), {.at = 2});
    const QUuid bed = shown().id;
    const size_t before = steps();
    sounds.drag(bed, 0.1);
    sounds.drag(bed, 0.3);
    EXPECT_TRUE(shown().selected);
    EXPECT_EQ(shown().start, "5.0 s");
    EXPECT_EQ(steps(), before);
    sounds.drop();
    EXPECT_EQ(saved(), "1 at 5");
    EXPECT_EQ(lastStep(), "Move Sound");
    EXPECT_EQ(steps(), before + 1);
    sounds.drop();
    EXPECT_EQ(steps(), before + 1);

    sounds.drag(bed, -3);
    EXPECT_EQ(shown().start, "0.0 s");
    sounds.drag(bed, 3);
    EXPECT_EQ(shown().start, "9.9 s");
    sounds.letGo();
    EXPECT_EQ(shown().start, "5.0 s");
    EXPECT_EQ(steps(), before + 1);

    EXPECT_TRUE(soon([&] { return Date::now() != row().updatedAt; })); // the date tells one such step from another
    sounds.drag(bed, 0);                                               // back to where it was is a step, too
    sounds.drop();
    EXPECT_EQ(steps(), before + 2);

    sounds.nudge(bed, 0.1);
    sounds.nudge(bed, 0.1);
    sounds.drop();
    sounds.setVolume(bed, 0.2);
    sounds.setVolume(bed, 0.5);
    EXPECT_EQ(shown().volume, 0.5);
    EXPECT_EQ(saved(), "1 at 5.2");
    sounds.drop();
    EXPECT_EQ(saved(), "0.5 at 5.2");
    EXPECT_EQ(lastStep(), "Sound Volume");
    EXPECT_EQ(steps(), before + 4);

    sounds.drag(bed, 0.1);
    sounds.remove(bed);
    sounds.drop();
    EXPECT_TRUE(sounds.isEmpty());
}

TEST_F(SequenceSoundsTest, WhatLiesBehindTheEndMovesFromThere)
{
    lay(add("a.wav", 4, MediaType::audio), {.at = 30}); // when the sequence was longer
    const QUuid bed = shown().id;
    sounds.drag(bed, -0.1);
    EXPECT_EQ(shown().start, "8.9 s");
    sounds.letGo();
    sounds.nudge(bed, -0.1);
    sounds.nudge(bed, -0.1);
    EXPECT_EQ(shown().start, "9.7 s");
}

TEST_F(SequenceSoundsTest, QuickAdditionsDontLieOnEachOther)
{
    // The library knows how long two of them last; the files of the others have to tell.
    const auto unmeasured = [&](double seconds) {
        const QUuid sound =
            waited(services.import.importOne(makeSound(folder.filePath("a.wav"), {.seconds = seconds, .rate = 8000}), {}));
        store.library()->edit([&](Edit &edit) { edit.set(&asset(sound), &Asset::duration, std::optional<double>()); });
        return sound;
    };
    lay(unmeasured(3), {.at = 1, .start = 1});
    const QUuid slow = unmeasured(2), quick = add("b.wav", 4, MediaType::audio), last = add("c.wav", 1, MediaType::audio);
    sounds.addSounds(id, {slow, quick});
    sounds.addSounds(id, {last});
    ASSERT_TRUE(soon([&] { return row().sounds().size() == 4; }));
    QList<std::pair<double, double>> places;
    for (const SequenceSound &sound : row().sounds()) {
        const double length = sound.assetID == slow ? 2 : sound.assetID == quick ? 4 : sound.assetID == last ? 1 : 2;
        places.append({sound.at, sound.at + length});
    }
    std::ranges::sort(places);
    EXPECT_NEAR(places[0].first, 1, 0.01);
    for (int i = 1; i < places.size(); ++i)
        EXPECT_NEAR(places[i].first, places[i - 1].second, 0.01);
    EXPECT_TRUE(soon([&] { return std::abs(shown().lengthShare - 0.2) < 0.001; })); // measured for its row, too
}

TEST_F(SequenceSoundsTest, AnAdditionEndsWithItsWorkspace)
{
    QStringList failures;
    QObject::connect(&store, &LibraryStore::failed, &store, [&](const QString &message) { failures.append(message); });
    const QUuid sound = waited(services.import.importOne(makeSound(folder.filePath("a.wav")), {}));
    store.library()->edit([&](Edit &edit) { edit.set(&asset(sound), &Asset::duration, std::optional<double>()); });
    QCoro::Task<> adding = sounds.addSounds(id, {sound});
    waited(store.openWorkspace(folder.filePath("Other")));
    waited(std::move(adding));
    EXPECT_EQ(failures, QStringList());
}
