/*
 * Keeps up with one job by its id and gives a view its texts and actions. read() caches the job's
 * status and request, while job() looks the record up in the store at each call, so progress shows
 * without reading the request again. The actions pass the id on to the queue and need setJobs() to
 * have been called.
 */
#include "jobs/job_view_model.h"

#include "jobs/job_charge.h"
#include "jobs/job_record.h"
#include "providers/fal_catalog.h"
#include "shell/shell.h"
#include "store/library_store.h"

#include <QClipboard>
#include <QGuiApplication>

void JobViewModel::setJobs(Jobs *jobs)
{
    m_jobs = jobs;
    connect(&jobs->shell().store, &LibraryStore::changed, this, &JobViewModel::follow);
    connect(&jobs->shell().store, &LibraryStore::workChanged, this, &JobViewModel::offerChanged);
    connect(&jobs->offers(), &JobOffers::changed, this, &JobViewModel::offerChanged);
    connect(&jobs->shell().catalog, &FalCatalog::changed, this, &JobViewModel::changed);
    // What can be done depends on the job shown and its status, so a change of either has to
    // refresh the offer too.
    connect(this, &JobViewModel::changed, this, &JobViewModel::offerChanged);
    // The id may have been set before this, when read() returned at once; this makes up for it.
    read();
}

void JobViewModel::setJobID(const QVariant &id)
{
    show(id.toUuid(), m_outputIndex);
}

void JobViewModel::show(const QUuid &jobID, int outputIndex)
{
    if (jobID == m_jobID && outputIndex == m_outputIndex)
        return;
    m_jobID = jobID;
    m_outputIndex = outputIndex;
    read();
}

const GenerationJob *JobViewModel::job() const
{
    return m_jobs ? m_jobs->shell().store.tables().jobs.record(m_jobID) : nullptr;
}

void JobViewModel::read()
{
    if (!m_jobs)
        return;
    // Without a job the status is empty, so follow() also notices when the record disappears or
    // turns up later.
    m_status = job() ? job()->status : QString();
    m_request = job() ? requestOf(m_jobs->shell().store.requireLibrary(), *job()) : std::nullopt;
    Q_EMIT changed();
    Q_EMIT problemChanged();
}

// Only a retry changes a request, so progress doesn't have it read again.
void JobViewModel::follow(const Changes &)
{
    if (m_status != (job() ? job()->status : QString()))
        read();
    else
        Q_EMIT problemChanged();
}

QString JobViewModel::modelName() const
{
    return m_request ? m_jobs->shell().catalog.displayName(m_request->model) : QString();
}

QString JobViewModel::problem() const
{
    return job() ? outcomeOf(*job()) : QString();
}

QString JobViewModel::billingNote() const
{
    return job() ? jobCharge(m_jobs->shell().store, *job()).note : QString();
}

MediaType JobViewModel::output() const
{
    const auto model = m_request ? m_jobs->shell().catalog.model(m_request->model) : std::nullopt;
    // While the request or its model is unknown this falls back to image, which gives the photo
    // symbol and no sound.
    return model ? model->output : MediaType::image;
}

QString JobViewModel::symbol() const
{
    const MediaType type = output();
    return type == MediaType::video ? u"film"_s : type == MediaType::audio ? u"waveform"_s : u"photo"_s;
}

int JobViewModel::seedOf(const QUuid &jobID, int outputIndex)
{
    // The remainder lies between 0 and 996, and each further output adds 211: a remainder of 5
    // gives 5, 216 and 427 for the first three.
    return int(qHash(jobID) % 997) + 211 * outputIndex;
}

QDateTime JobViewModel::started() const
{
    return (job() ? m_jobs->clock().started(*job()) : Date::now()).toDateTime();
}

bool JobViewModel::isStopped() const
{
    // A completed job is no longer active either, hence the second test.
    return job() && !job()->isActive() && m_status != JobStatus::completed;
}

bool JobViewModel::isCancelled() const
{
    return m_status == JobStatus::cancelled;
}

// The reason of a cancel says it if nothing was charged.
QString JobViewModel::charge() const
{
    if (!isStopped())
        return {};
    const JobCharge charge = jobCharge(m_jobs->shell().store, *job());
    return isCancelled() && charge.kind == JobCharge::none ? QString() : charge.note;
}

void JobViewModel::cancel()
{
    m_jobs->queue().cancel(m_jobID);
}

void JobViewModel::retry()
{
    m_jobs->queue().retry(m_jobID);
}

void JobViewModel::saveRawResult()
{
    m_jobs->queue().saveRawResult(m_jobID);
}

void JobViewModel::copyDetails()
{
    QGuiApplication::clipboard()->setText(m_jobs->queue().failureDetails(m_jobID));
}
