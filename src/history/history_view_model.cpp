#include "history/history_view_model.h"

#include "gallery/gallery_model.h"
#include "jobs/job_record.h"
#include "jobs/jobs.h"
#include "providers/fal_catalog.h"
#include "shell/pages.h"
#include "store/lookups.h"

#include <QClipboard>
#include <QGuiApplication>

HistoryViewModel::HistoryViewModel(const Shell &shell, const BillingState &billing, Jobs &jobs, const GalleryModel &gallery)
    : m_shell(shell)
    , m_queue(jobs)
    , m_gallery(gallery)
    , m_jobs(shell, billing, jobs.offers())
{
    connect(&m_jobs, &HistoryModel::shownChanged, this, &HistoryViewModel::changed);
    connect(&m_jobs, &HistoryModel::modelReset, this, &HistoryViewModel::beganAnew);
}

bool HistoryViewModel::isSearching() const
{
    return m_jobs.rowCount() == 0 && !m_shell.store.tables().jobs.isEmpty();
}

QString HistoryViewModel::emptyTitle() const
{
    if (m_jobs.rowCount() > 0)
        return {};
    return isSearching() ? u"Nothing in your history matches"_s : u"No generations yet"_s;
}

QString HistoryViewModel::emptyMessage() const
{
    return isSearching() ? u"Search looks in prompts, model names, status and error messages."_s
                         : u"Describe your first image below. Its progress and history will appear here."_s;
}

// From there the user steps through what the gallery shows.
void HistoryViewModel::openOutput(const QUuid &assetID)
{
    if (m_shell.store.tables().assets.record(assetID))
        m_shell.state.openAsset(assetID, m_gallery.ids());
}

void HistoryViewModel::openComparison(const QUuid &jobID)
{
    const GenerationJob *job = m_jobs.job(jobID);
    if (!job || !job->comparisonID)
        return;
    const QUuid comparisonID = *job->comparisonID;
    const std::optional<QUuid> projectID = comparisonJobs(m_shell.store.tables(), comparisonID).first()->projectID;
    m_shell.pages.changeLocation(projectID ? Place(*projectID) : Place::inbox);
    m_shell.state.openContactSheet({ContactSheetSource::batch, {comparisonID}});
}

void HistoryViewModel::copyPrompt(const QUuid &jobID)
{
    QGuiApplication::clipboard()->setText(m_jobs.facts(jobID).prompt);
    m_jobs.markCopied(jobID);
    QTimer::singleShot(copiedTime, this, [this, jobID] {
        if (m_jobs.copied() == jobID)
            m_jobs.markCopied({});
    });
}

void HistoryViewModel::toggleDetails(const QUuid &jobID)
{
    const GenerationJob *job = m_jobs.job(jobID);
    if (!job || m_jobs.showsDetails(jobID))
        return m_jobs.setDetails(jobID, {});
    const std::optional<GenerationRequest> request = requestOf(m_shell.store.requireLibrary(), *job);
    const std::optional<FalModel> model = request ? m_shell.catalog.model(request->model) : std::nullopt;
    m_jobs.setDetails(jobID, request ? request->parametersJSON(model ? &*model : nullptr) : QString());
}

void HistoryViewModel::cancel(const QUuid &jobID)
{
    m_queue.queue().cancel(jobID);
}

void HistoryViewModel::retry(const QUuid &jobID)
{
    m_queue.queue().retry(jobID);
}

void HistoryViewModel::saveRawResult(const QUuid &jobID)
{
    m_queue.queue().saveRawResult(jobID);
}

QList<Choice> HistoryViewModel::menu(const QUuid &jobID)
{
    QList<Choice> choices;
    if (!m_jobs.facts(jobID).prompt.isEmpty())
        choices.append({.title = u"Copy Prompt"_s, .action = [=, this] { copyPrompt(jobID); }});
    return choices + m_queue.choices(jobID);
}
