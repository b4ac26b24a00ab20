#include "jobs/job_card_view_model.h"

#include "jobs/job_charge.h"
#include "jobs/job_record.h"
#include "providers/fal_catalog.h"
#include "shell/shell.h"
#include "store/library_store.h"
#include "store/lookups.h"

#include <QClipboard>
#include <QGuiApplication>

static const auto unnamed = QStringLiteral("Generation");

// A prompt may be long and have many lines; a card has one short one.
static QString oneLine(const QString &text)
{
    return text.left(200).simplified();
}

// What the job starts from.
static const Asset *referenceOf(const Tables &tables, const std::optional<GenerationRequest> &request)
{
    return request ? tables.assets.record(request->layUnder.value_or(request->referenceIDs.value(0))) : nullptr;
}

static std::optional<QString> thumbnailPathOf(const Asset *asset)
{
    return asset ? asset->thumbnailFilePath : std::nullopt;
}

void JobCardViewModel::setJobs(Jobs *jobs)
{
    m_jobs = jobs;
    connect(&jobs->shell().store, &LibraryStore::changed, this, &JobCardViewModel::follow);
    connect(&jobs->shell().catalog, &FalCatalog::changed, this, &JobCardViewModel::changed);
    read();
}

void JobCardViewModel::setJobID(const QVariant &id)
{
    if (std::exchange(m_jobID, id.toUuid()) != id.toUuid())
        read();
}

const GenerationJob *JobCardViewModel::job() const
{
    return m_jobs ? m_jobs->shell().store.tables().jobs.record(m_jobID) : nullptr;
}

void JobCardViewModel::read()
{
    if (!m_jobs)
        return;
    const LibraryStore &store = m_jobs->shell().store;
    m_status = job() ? job()->status : QString();
    m_request = job() ? requestOf(store.requireLibrary(), *job()) : std::nullopt;
    m_thumbnail = thumbnailPathOf(referenceOf(store.tables(), m_request));
    Q_EMIT changed();
    Q_EMIT problemChanged();
}

// Only a retry changes a request, so progress doesn't have it read again.
void JobCardViewModel::follow()
{
    if (!job())
        return;
    if (job()->status != m_status || thumbnailPathOf(referenceOf(m_jobs->shell().store.tables(), m_request)) != m_thumbnail)
        read();
    else
        Q_EMIT problemChanged();
}

QString JobCardViewModel::label() const
{
    return QStringLiteral("%1, output %2, %3")
        .arg(m_request ? m_request->model : unnamed, QString::number(m_outputIndex + 1),
            isActive() ? QString(JobStatus::generating) : m_status);
}

QString JobCardViewModel::title() const
{
    if (!m_request)
        return unnamed;
    if (m_request->shot)
        return (isActive() ? QStringLiteral("Shot Set · ") : QString()) + oneLine(*m_request->shot);
    return isActive() && !m_request->prompt.isEmpty() ? oneLine(m_request->prompt) : modelName();
}

QString JobCardViewModel::modelName() const
{
    return m_request ? m_jobs->shell().catalog.displayName(m_request->model) : QString();
}

QUrl JobCardViewModel::referenceThumbnail() const
{
    const Asset *reference = m_jobs ? referenceOf(m_jobs->shell().store.tables(), m_request) : nullptr;
    return reference ? thumbnailURL(m_jobs->shell().store.requireLibrary(), *reference) : QUrl();
}

bool JobCardViewModel::makesSound() const
{
    const auto model = m_request ? m_jobs->shell().catalog.model(m_request->model) : std::nullopt;
    return model && model->output == MediaType::audio;
}

QDateTime JobCardViewModel::started() const
{
    return (job() ? m_jobs->clock().started(*job()) : Date::now()).toDateTime();
}

QString JobCardViewModel::quotedPrompt() const
{
    return prompt().isEmpty() ? QString() : u'“' + oneLine(prompt()) + u'”';
}

QString JobCardViewModel::origin() const
{
    if (!m_request || !job())
        return {};
    const QString payer =
        m_request->provider == ProviderID::fal ? QStringLiteral("your fal.ai key") : rawText(m_request->provider);
    return QStringList{modelName(), payer, dateText(job()->createdAt, QStringLiteral("yMMMdjm"))}.join(QStringLiteral(" · "));
}

QString JobCardViewModel::billingNote() const
{
    return job() ? jobCharge(m_jobs->shell().store, *job()).note : QString();
}

void JobCardViewModel::cancel()
{
    m_jobs->queue().cancel(m_jobID);
}

void JobCardViewModel::retry()
{
    m_jobs->queue().retry(m_jobID);
}

void JobCardViewModel::dismiss()
{
    m_jobs->queue().dismiss(m_jobID);
}

void JobCardViewModel::copyDetails()
{
    QGuiApplication::clipboard()->setText(m_jobs->queue().failureDetails(m_jobID));
}
