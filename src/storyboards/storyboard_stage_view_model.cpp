/*
 * Sums up the open film for its stage and works out how its frames fit into a given room. Each
 * change of the storyboard rebuilds the frames, the counts and the flags in one pass, then signals
 * once. The layout methods use the stored count and shape, so their results are outdated after
 * that signal.
 */
#include "storyboards/storyboard_stage_view_model.h"

#include "model/image_format.h"
#include "store/library_store.h"
#include "store/lookups.h"
#include "store/story_shots.h"

#include <algorithm>
#include <cmath>

StoryboardStageViewModel::StoryboardStageViewModel(const Shell &shell, OpenStoryboard &open)
    : m_shell(shell)
    , m_open(open)
{
    connect(&open, &OpenStoryboard::changed, this, &StoryboardStageViewModel::update);
}

void StoryboardStageViewModel::update()
{
    const Tables &tables = m_shell.store.tables();
    const Storyboard plan = m_open.plan().value_or(Storyboard());
    QList<StageFrame> frames;
    int stills = 0, clips = 0;
    for (const StoryShot &shot : plan.shots) {
        const Asset *still = ::still(tables, shot), *clip = ::clip(tables, shot);
        stills += still != nullptr;
        clips += clip != nullptr;
        StageFrame frame{.id = shot.id,
            .position = int(frames.size()) + 1,
            .busy = std::ranges::any_of(tables.shotJobs.of(shot.id), &GenerationJob::isActive)};
        // The clip takes precedence over the still. A shot with neither keeps an empty picture and
        // type.
        if (const Asset *shown = clip ? clip : still) {
            frame.picture = thumbnailURL(*m_shell.store.library(), *shown);
            frame.type = rawText(shown->type());
        }
        frames.append(frame);
    }
    m_shape = shapeOf(plan.shape, u':').value_or(1);
    m_progress = m_open.plan() ? u"%1 of %3 stills · %2 of %3 clips"_s.arg(stills).arg(clips).arg(frames.size()) : QString();
    m_busy = std::ranges::any_of(frames, &StageFrame::busy);
    m_complete = clips == frames.size() && !m_busy;
    m_frames.set(frames);
    Q_EMIT changed();
}

double StoryboardStageViewModel::frameWidth(int columns, double width, double height, double spacing) const
{
    // Rows are rounded up: 7 frames in 3 columns need (7 + 2) / 3 = 3. The number of columns must
    // be at least 1, as it divides here.
    const int rows = std::max((count() + columns - 1) / columns, 1);
    const double widest = (width - spacing * (columns - 1)) / columns;
    const double highest = (height - spacing * (rows - 1)) / rows;
    // The tighter side decides. If the width allows 326 and the height 160 at a shape of 1.5, the
    // frame is 240 wide. Spacing larger than the room gives 0, not a negative width.
    return std::max(std::floor(std::min(widest, highest * m_shape)), 0.0);
}

int StoryboardStageViewModel::columns(double width, double height, double spacing) const
{
    int best = 1;
    for (int columns = 2; columns <= count(); ++columns) {
        // On a tie the smaller number of columns stays, and without frames the answer is 1.
        if (frameWidth(columns, width, height, spacing) > frameWidth(best, width, height, spacing))
            best = columns;
    }
    return best;
}
