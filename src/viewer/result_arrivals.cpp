/*
 * Brings the result of a finished job to the place where it is awaited. Signals of the store, the
 * jobs and the mode lead to follow, which first deals with finished work and then notes in
 * m_awaited what runs on the item now shown. Results pass through whenReady, which has pictures
 * decoded before the workspace state is asked to put them in place; arrive then sets the note and
 * fade takes it away. Clips that await a sound stay in m_clips, and a failure is told through the
 * composer for as long as it holds.
 */
#include "viewer/result_arrivals.h"

#include "composer/composer_state.h"
#include "jobs/job_charge.h"
#include "jobs/job_record.h"
#include "jobs/job_view_model.h"
#include "markup/marking.h"
#include "providers/fal_catalog.h"
#include "store/clip_lookups.h"
#include "store/library_store.h"
#include "store/lookups.h"

static QString sizeText(const Asset &picture)
{
    return u"%1 × %2"_s.arg(picture.width).arg(picture.height);
}

Arrival Arrival::of(const Asset &result, const Asset *source, InPlaceWork::Kind kind)
{
    // Without a note the arrival has just its id. The widths are checked because the source's is
    // divided by below.
    if (kind != InPlaceWork::Upscale || !source || source->width < 1 || result.width < 1)
        return {.id = result.id};
    // From 1024 to 2048 wide gives “2×”, from 1000 to 1500 gives “1.5×”: the decimal is left out
    // when the factor is whole.
    const double factor = double(result.width) / double(source->width);
    return {.id = result.id,
        .caption = u"Upscaled"_s,
        .figure = QString::number(factor, 'f', factor == std::floor(factor) ? 0 : 1) + u'×',
        .detail = sizeText(*source) + u"   →   "_s + sizeText(result)};
}

ResultArrivals::ResultArrivals(const Shell &shell, Jobs &jobs, const Marking &marking, ComposerState &composer)
    : m_shell(shell)
    , m_jobs(jobs)
    , m_marking(marking)
    , m_composer(composer)
{
    m_fading.setSingleShot(true);
    connect(&m_fading, &QTimer::timeout, this, &ResultArrivals::fade);
    connect(&shell.store, &LibraryStore::workChanged, this, &ResultArrivals::follow);
    connect(&jobs.inPlace(), &InPlaceJobs::changed, this, [this] {
        follow();
        Q_EMIT workChanged();
    });
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (changes.tables() & LibraryTable::relationships)
            showClips();
    });
    connect(&shell.state, &WorkspaceState::modeChanged, this, &ResultArrivals::follow);
    connect(&shell.store, &LibraryStore::workChanged, this, &ResultArrivals::followFailure);
    connect(&jobs.offers(), &JobOffers::changed, this, &ResultArrivals::followFailure);
    // Any new message replaces what was said of a failure, so there is nothing left to follow.
    connect(&composer, &ComposerState::messageChanged, this, [this] { m_failure.reset(); });
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] {
        // What was awaited belongs to the workspace that was left. The empty arrival also stops
        // the timer, and followFailure then checks a told failure against the new tables.
        m_awaited.reset();
        m_coming.reset();
        m_clips.clear();
        m_preparing.reset();
        arrive({});
        followFailure();
    });
}

bool ResultArrivals::shows(const QUuid &assetID) const
{
    return m_shell.state.mode() == WorkspaceMode{.kind = WorkspaceMode::asset, .id = assetID};
}

std::optional<InPlaceJobs::Work> ResultArrivals::workOn(const QUuid &assetID) const
{
    // Between the end of the job and the end of decoding, m_coming answers, so that the item
    // doesn't look idle before its result is there.
    const bool isComing = m_coming && m_coming->source == assetID;
    return isComing ? std::optional(m_coming->work) : m_jobs.inPlace().inPlaceWork(assetID);
}

void ResultArrivals::follow()
{
    // Comes before m_awaited is set below, or new work on the item could overwrite a finished job
    // whose result hasn't been shown.
    showResult();
    showClips();
    showGenerationResult();
    const WorkspaceMode &mode = m_shell.state.mode();
    if (mode.kind != WorkspaceMode::asset)
        return;
    // Without work m_awaited stays as it is: the job may have just ended, or belong to an item
    // shown before.
    if (const auto work = m_jobs.inPlace().inPlaceWork(mode.id))
        m_awaited = Awaited{mode.id, *work};
}

void ResultArrivals::showResult()
{
    const Tables &tables = m_shell.store.tables();
    const GenerationJob *job = m_awaited ? tables.jobs.record(m_awaited->work.jobID) : nullptr;
    if (!job || job->isActive())
        return;
    // Taken out before the checks, so that each awaited job is dealt with once, however often
    // follow runs. If the user is elsewhere at this moment, the result isn't put in place later.
    const Awaited awaited = *std::exchange(m_awaited, std::nullopt);
    if (!shows(awaited.source))
        return;
    if (job->status == JobStatus::failed)
        return reportFailure(*job, awaited.work.kind);
    if (job->status != JobStatus::completed)
        return;
    // The job's own output isn't the clip to show. The source is remembered by the job until
    // showClips finds the finished clip.
    if (awaited.work.kind == InPlaceWork::ClipSound || awaited.work.kind == InPlaceWork::ClipMusic) {
        m_clips.insert(job->id, awaited.source);
        return;
    }
    const Rows<Asset> made = outputs(tables, *job);
    const auto result = std::ranges::find_if(made, isLive<Asset>);
    if (result == made.end())
        return;
    m_coming = awaited;
    // Decoding takes time, so the source is looked up and the marks are checked when it is done,
    // not before. The workspace state has the last word on whether the result may still take the
    // item's place.
    whenReady(**result, [this, awaited](const Asset &result) {
        const Asset *source = m_shell.store.tables().assets.record(awaited.source);
        const QUrl before = source && source->type() == MediaType::image ? url(*m_shell.store.library(), *source) : QUrl();
        const bool isMarked = m_marking.markedItem() == awaited.source || !m_marking.boxes(awaited.source).isEmpty();
        if (isMarked || !m_shell.state.finishInPlace(awaited.source, result))
            return;
        if (!before.isEmpty())
            Q_EMIT revealing(before, 0, 0);
        // A clip or a sound gets no note, and the empty arrival also clears the note of an earlier
        // picture.
        const bool isPicture = result.type() == MediaType::image;
        arrive(isPicture ? std::optional(Arrival::of(result, source, awaited.work.kind)) : std::nullopt);
    });
}

// The clip with its new sound is made after the job.
void ResultArrivals::showClips()
{
    const Tables &tables = m_shell.store.tables();
    // keys() gives a list of its own, so entries can be taken from m_clips within the loop. A clip
    // that isn't made yet stays for the next pass.
    for (const QUuid &jobID : m_clips.keys()) {
        const GenerationJob *job = tables.jobs.record(jobID);
        if (const Asset *clip = job ? clipWithSound(tables, *job) : nullptr)
            m_shell.state.finishInPlace(m_clips.take(jobID), *clip);
    }
}

void ResultArrivals::showGenerationResult()
{
    const Tables &tables = m_shell.store.tables();
    const WorkspaceMode mode = m_shell.state.mode();
    const GenerationJob *job = mode.kind == WorkspaceMode::generation ? tables.jobs.record(mode.id) : nullptr;
    const std::pair watched(mode, job ? job->status : QString());
    // Goes on only when the output or the status has changed: running to completed passes, a
    // further signal with completed doesn't. A missing job has an empty status, so job isn't null
    // after this line.
    if (std::exchange(m_watched, watched) == watched || watched.second != JobStatus::completed)
        return;
    const Asset *result = outputs(tables, *job).value(mode.outputIndex);
    if (!isLive(result))
        return;
    m_coming.reset();
    whenReady(*result, [this, mode](const Asset &result) {
        const Tables &tables = m_shell.store.tables();
        // Looked up again by id, since the tables may have changed during decoding and a pointer
        // from before it may no longer hold.
        const GenerationJob *job = tables.jobs.record(mode.id);
        if (!job || job->status != JobStatus::completed)
            return;
        QList<QUuid> siblings;
        for (const Asset *asset : outputs(tables, *job)) {
            if (isLive(asset))
                siblings.append(asset->id);
        }
        if (!m_shell.state.finishGeneration(mode.id, mode.outputIndex, result, siblings))
            return;
        const Library &library = *m_shell.store.library();
        const auto presentation = GenerationPresentation::of(tables, m_shell.catalog, requestOf(library, *job));
        const Asset *source = presentation.source;
        // Without a source, an empty address goes out with the seed and shape of the backdrop. A
        // source that is a clip or a sound gives no reveal.
        if (!source || source->type() == MediaType::image)
            Q_EMIT revealing(
                source ? url(library, *source) : QUrl(), JobViewModel::seedOf(mode.id, mode.outputIndex), presentation.aspect);
        if (result.type() == MediaType::image)
            arrive(Arrival::of(result, source, presentation.kind));
    });
}

// A picture is decoded first, for the place where it will be seen.
void ResultArrivals::whenReady(const Asset &result, const std::function<void(const Asset &)> &show)
{
    if (result.type() != MediaType::image) {
        m_coming.reset();
        return show(result);
    }
    const PicturePlace place{.fill = PicturePlace::Fitted, .size = m_room, .scale = m_scale};
    const QString file = url(*m_shell.store.library(), result).toLocalFile();
    // Only the id is captured, and the asset is looked up again afterwards, as it may be gone by
    // then. workChanged is sent even so, because clearing m_coming changes what workOn answers.
    m_preparing = ThumbnailLoader::shared().load(file, place, true, [this, id = result.id, show](const QImage &) {
        m_coming.reset();
        const Asset *result = m_shell.store.tables().assets.record(id);
        if (isLive(result))
            show(*result);
        Q_EMIT workChanged();
    });
}

void ResultArrivals::arrive(const std::optional<Arrival> &arrival)
{
    // An arrival starts the full time anew, even if it equals the one before; the signal is sent
    // only for a difference.
    if (arrival)
        m_fading.start(noteTime);
    else
        m_fading.stop();
    if (std::exchange(m_arrival, arrival) != arrival)
        Q_EMIT arrivalChanged();
}

void ResultArrivals::fade()
{
    constexpr std::chrono::milliseconds fadeTime{600};
    // Runs twice for each note: after noteTime it marks the note as leaving and starts the timer
    // again, and 600 ms later it removes it. With 5500 ms that makes 6100 ms in all. The arrival
    // is there whenever the timer fires, since arrive stops the timer when it clears it.
    if (m_arrival->leaving)
        return arrive({});
    m_arrival->leaving = true;
    m_fading.start(fadeTime);
    Q_EMIT arrivalChanged();
}

static QString subject(InPlaceWork::Kind kind)
{
    switch (kind) {
    case InPlaceWork::Generate:
        break;
    case InPlaceWork::Edit:
    case InPlaceWork::EditMarked:
        return u"The edit"_s;
    case InPlaceWork::ClipSound:
    case InPlaceWork::ClipMusic:
        return u"The sound"_s;
    case InPlaceWork::Animate:
        return u"The animation"_s;
    case InPlaceWork::ContinueClip:
        return u"The continuation"_s;
    case InPlaceWork::CutOut:
        return u"The cut-out"_s;
    case InPlaceWork::Upscale:
        return u"The upscale"_s;
    }
    return u"The generation"_s;
}

void ResultArrivals::reportFailure(const GenerationJob &job, InPlaceWork::Kind kind)
{
    const Failure failure{job.id, failureText(m_shell.store, job)};
    m_composer.reportError(subject(kind) + u" did not finish: "_s + failure.text);
    m_jobs.queue().setFailureTold(job.id);
    // Set only after reportError, since a change of the message resets m_failure and would
    // otherwise drop the one just told.
    m_failure = failure;
    followFailure();
}

// What was said of a job goes once it isn't true any more.
void ResultArrivals::followFailure()
{
    if (!m_failure)
        return;
    const GenerationJob *job = m_shell.store.tables().jobs.record(m_failure->jobID);
    // The job may have gone, left the failed state or got another text; in each case the message
    // no longer fits.
    if (!job || job->status != JobStatus::failed || failureText(m_shell.store, *job) != m_failure->text)
        return m_composer.dismissMessage();
    // Choices are given only while the offer for the job is to save; otherwise the list is empty.
    const bool isKept = m_jobs.offers().of(*job) == JobOffer::save;
    m_composer.offerRepairs(isKept ? m_jobs.choices(job->id) : QList<Choice>());
}
