/*
 * Keeps the rows of the open storyboard in step with the plan and the library, and passes on what
 * the user does with them. Each change rebuilds the full list in m_shots, and fill() hands as much
 * of it to the view as m_most allows, with a timer raising that limit until all rows are there.
 * Edits are not written into the rows: they go to the open storyboard, and orders go to
 * ShotOrders, whose signals lead back to update().
 */
#include "storyboards/shot_rows_view_model.h"

#include "jobs/job_record.h"
#include "store/lookups.h"
#include "store/workspace_state.h"
#include "video/sequence_picker.h"

#include <algorithm>
#include <limits>

ShotRowsViewModel::ShotRowsViewModel(
    const Shell &shell, const BillingState &billing, Jobs &jobs, SequencePicker &picker, OpenStoryboard &open, ShotOrders &orders)
    : m_shell(shell)
    , m_billing(billing)
    , m_jobs(jobs)
    , m_picker(picker)
    , m_open(open)
    , m_orders(orders)
{
    // This sets only the limit. The rows come with the next fill().
    connect(&open, &OpenStoryboard::opened, this, [this] { m_most = 3; });
    // Once the user acts, the rows that are still missing come together instead of one by one.
    connect(&open, &OpenStoryboard::acted, this, [this] {
        m_most = m_shots.size();
        fill();
    });
    // The timer has no interval, so it fires when the event loop has dealt with what is waiting.
    // It is started again by each fill() that leaves rows out: a film with five shots shows three,
    // then four, then five.
    m_next.setSingleShot(true);
    connect(&m_next, &QTimer::timeout, this, [this] {
        ++m_most;
        fill();
    });
    connect(&open, &OpenStoryboard::changed, this, &ShotRowsViewModel::update);
    connect(&orders, &ShotOrders::changed, this, &ShotRowsViewModel::update);
}

void ShotRowsViewModel::update()
{
    m_shots.clear();
    // Without a plan the empty storyboard leaves no rows. The position is taken before the shot is
    // appended, so the first one gets 1.
    for (const StoryShot &shot : m_open.plan().value_or(Storyboard()).shots) {
        m_shots.append({.id = shot.id,
            .position = int(m_shots.size()) + 1,
            .picture = shot.picture,
            .motion = shot.motion,
            .still = frame(shot, ShotPart::still),
            .clip = frame(shot, ShotPart::clip)});
    }
    fill();
}

void ShotRowsViewModel::fill()
{
    // first() may not be asked for more than the list has, so it is used only when m_most is
    // smaller.
    const bool whole = m_most >= m_shots.size();
    const QList<ShotRow> rows = whole ? m_shots : m_shots.first(m_most);
    if (whole) {
        m_most = std::numeric_limits<int>::max(); // a shot that is added comes at once
        m_next.stop();
    } else {
        m_next.start();
    }
    m_rows.set(rows);
}

ShotFrame ShotRowsViewModel::frame(const StoryShot &shot, ShotPart part) const
{
    const Tables &tables = m_shell.store.tables();
    const bool isStill = part == ShotPart::still;
    ShotFrame frame{.shotID = shot.id, .part = part, .button = isStill ? u"Draw"_s : u"Animate"_s};
    // A still needs a job that does not animate, a clip one that does: for a still, false != true
    // holds, and for a clip, true != false. If several such jobs are active, the last one counts.
    for (const GenerationJob *job : tables.shotJobs.of(shot.id)) {
        if (job->isActive() && job->animates != isStill)
            frame.jobID = job->id;
    }
    if (const Asset *asset = isStill ? still(tables, shot) : clip(tables, shot)) {
        frame.assetID = asset->id;
        frame.picture = thumbnailURL(*m_shell.store.library(), *asset);
        frame.button += u" Again"_s;
        // What was imported, or has no generation, keeps an empty cost and tip.
        const Generation *generation = tables.generationIndex.first(asset->id);
        if (generation && !generation->isImported()) {
            const bool dollars = m_billing.ownKeyAllowed();
            frame.cost = generation->costBrief(dollars);
            frame.costTip = u"What this %1 cost to make. Paid with %2."_s.arg(
                isStill ? u"image"_s : u"clip"_s, generation->paidWith(dollars));
        }
    }
    // Any status but failed leaves the message empty. The frame can show a failure beside the
    // older result that the shot still has.
    if (const GenerationJob *job = newerJob(tables, shot, part); job && job->status == JobStatus::failed)
        frame.failure = outcomeOf(*job);
    frame.ready = m_orders.isReady({m_open.id(), part, shot.id});
    return frame;
}

void ShotRowsViewModel::setPicture(const QUuid &shotID, const QString &text)
{
    m_open.texts().type({m_open.id(), shotID, StoryText::picture}, text);
}

void ShotRowsViewModel::setMotion(const QUuid &shotID, const QString &text)
{
    m_open.texts().type({m_open.id(), shotID, StoryText::motion}, text);
}

QString ShotRowsViewModel::price(const ShotFrame &frame) const
{
    return m_orders.cost({m_open.id(), frame.part, frame.shotID});
}

void ShotRowsViewModel::make(const ShotFrame &frame)
{
    // Nothing is ordered unless act() agrees. The title goes along as the user saw it, such as
    // "Animate Again".
    if (m_open.act())
        m_orders.place({m_open.id(), frame.part, frame.shotID}, frame.button);
}

// From there the arrow keys lead through all that was made for the film.
void ShotRowsViewModel::show(const ShotFrame &frame)
{
    QList<QUuid> ids;
    // This goes through m_shots and not the visible rows, so shots whose rows are yet to come are
    // included. The order is still, clip, next still, and an image that two shots share comes
    // once, at its first place.
    for (const ShotRow &row : std::as_const(m_shots)) {
        for (const QUuid &id : {row.still.assetID, row.clip.assetID}) {
            if (!id.isNull() && !ids.contains(id))
                ids.append(id);
        }
    }
    // A frame from the view may be older than the list. If its asset is gone from the film, or is
    // null, nothing opens.
    if (ids.contains(frame.assetID))
        m_shell.state.openAsset(frame.assetID, ids);
}

QList<Choice> ShotRowsViewModel::menu(const QUuid &shotID)
{
    const QList<ShotRow> &rows = m_shots;
    // The row is used only to tell which moves are possible now. The actions keep the id instead,
    // since the list may be rebuilt before one of them is chosen.
    const auto row = std::ranges::find(rows, shotID, &ShotRow::id);
    if (row == rows.end())
        return {};
    return {{.title = u"Use Existing Image…"_s, .action = [=, this] { choose(shotID, ShotPart::still); }},
        {.title = u"Use Existing Clip…"_s, .action = [=, this] { choose(shotID, ShotPart::clip); }}, {},
        {.title = u"Move Up"_s, .action = [=, this] { move(shotID, -1); }, .enabled = row != rows.begin()},
        {.title = u"Move Down"_s, .action = [=, this] { move(shotID, 1); }, .enabled = row != rows.end() - 1}, {},
        {.title = u"Remove Shot"_s, .action = [=, this] {
             m_open.change(u"Remove Shot"_s,
                 [&](Storyboard &plan) { plan.shots.removeIf([&](const StoryShot &shot) { return shot.id == shotID; }); });
         }}};
}

void ShotRowsViewModel::choose(const QUuid &shotID, ShotPart part)
{
    const ClipSequence *film = m_open.row();
    if (!film)
        return;
    const bool isStill = part == ShotPart::still;
    const SequencePicker::Offer offer{.kind = isStill ? MediaType::image : MediaType::video,
        .projectID = film->projectID,
        .title = isStill ? u"Choose a Still"_s : u"Choose a Clip"_s,
        .message = isStill ? u"The image becomes the still of this shot."_s : u"The clip plays for this shot in the film."_s,
        .actionTitle = isStill ? u"Use Image"_s : u"Use Clip"_s,
        .single = true};
    // The id of the film is kept because the user can go to another storyboard while the picker is
    // open. Without the comparison below, the choice would be put into whichever film is open
    // then.
    m_picker.open(offer, [=, this, filmID = film->id](const QList<QUuid> &ids) {
        // With nothing chosen, value(0) gives a null id where an index would be out of range.
        const Asset *chosen = m_shell.store.tables().assets.record(ids.value(0));
        if (!isLive(chosen) || m_open.id() != filmID)
            return;
        m_open.change(isStill ? u"Choose Still"_s : u"Choose Clip"_s, [&](Storyboard &plan) {
            // The shot is looked up again, as it may have been removed since the picker opened.
            // Its date is set along with the new id.
            const auto shot = std::ranges::find(plan.shots, shotID, &StoryShot::id);
            if (shot == plan.shots.end())
                return;
            (isStill ? shot->stillID : shot->clipID) = chosen->id;
            (isStill ? shot->stillDate : shot->clipDate) = Date::now();
        });
    });
}

void ShotRowsViewModel::move(const QUuid &shotID, int by)
{
    m_open.change(u"Move Shot"_s, [&](Storyboard &plan) {
        // For a shot that is gone, the distance is the size of the list, so the first test below
        // stops it. Of three shots, the last one moved down would go from 2 to 3 and stays where
        // it is.
        const qsizetype from = std::ranges::find(plan.shots, shotID, &StoryShot::id) - plan.shots.begin();
        if (from < plan.shots.size() && from + by >= 0 && from + by < plan.shots.size())
            plan.shots.swapItemsAt(from, from + by);
    });
}
