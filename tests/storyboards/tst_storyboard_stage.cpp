/*
 * Checks the stage, which shows a film as a grid of frames: its counts of stills and clips,
 * whether work is under way, and how the frames are laid out. Tests add media or jobs to the
 * library and read what the stage makes of them.
 */
#include "storyboards/film_test.h"
#include "storyboards/storyboard_stage_view_model.h"

namespace {

class StoryboardStageTest : public FilmTest {
protected:
    StageFrame frame(int index) const { return stage.frames()->index(index, 0).data(Qt::UserRole).value<StageFrame>(); }

    // Mutable so that the const frame() can ask it for its rows.
    mutable StoryboardStageViewModel stage{services.shell, open};
};

} // namespace

TEST_F(StoryboardStageTest, TellsHowFarTheFilmIs)
{
    services.state.setMode({WorkspaceMode::gallery});
    services.state.openSequence(*row());
    EXPECT_EQ(stage.progress(), u"0 of 3 stills · 0 of 3 clips"_s);
    make(0, MediaType::image);
    make(1, MediaType::image);
    // The second shot now has both a still and a clip. It counts in both numbers, and its frame
    // shows the clip.
    make(1, MediaType::video);
    EXPECT_EQ(stage.progress(), u"2 of 3 stills · 1 of 3 clips"_s);
    EXPECT_EQ(frame(0).type, u"image"_s);
    EXPECT_EQ(frame(1).type, u"video"_s);
    EXPECT_FALSE(stage.isBusy());

    const GenerationJob *job = addJob(2, RelationshipType::imageToVideo, JobStatus::generating);
    EXPECT_TRUE(stage.isBusy());
    EXPECT_TRUE(frame(2).busy);
    int changes = 0;
    QObject::connect(&stage, &StoryboardStageViewModel::changed, &stage, [&] { ++changes; });
    // The detail of a running job may change often, so it must not make the stage announce a
    // change. The status does matter: once the job has failed, the stage is no longer busy.
    store.library()->edit([&](Edit &edit) { edit.set(job, &GenerationJob::detail, u"40%"_s); });
    EXPECT_EQ(changes, 0) << "progress changes nothing here";
    store.library()->edit([&](Edit &edit) { edit.set(job, &GenerationJob::status, QString(JobStatus::failed)); });
    EXPECT_FALSE(stage.isBusy());

    make(0, MediaType::video);
    EXPECT_FALSE(stage.isComplete());
    // The third shot never got a still. Clips alone make the film complete.
    make(2, MediaType::video);
    EXPECT_TRUE(stage.isComplete());

    film = addFilm("{");
    services.state.openSequence(*row());
    EXPECT_EQ(stage.progress(), QString());
    EXPECT_EQ(stage.count(), 0);
}

TEST_F(StoryboardStageTest, MakesItsFramesAsLargeAsTheyCanBe)
{
    services.state.setMode({WorkspaceMode::gallery});
    services.state.openSequence(*row());
    EXPECT_EQ(stage.columns(1600, 300, 0), 3);
    EXPECT_EQ(stage.columns(160, 900, 0), 1);
    // At 16:9, two columns of 400 make two rows of 225 and fill 800 by 450 exactly. One column or
    // three would leave the three frames only about 267 wide.
    EXPECT_EQ(stage.columns(800, 450, 0), 2);
    EXPECT_EQ(stage.frameWidth(2, 800, 450, 0), 400);
}
