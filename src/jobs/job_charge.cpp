#include "jobs/job_charge.h"

#include "jobs/job_record.h"
#include "store/library_store.h"

static JobCharge paid(const QString &sentence)
{
    return {JobCharge::paid, sentence, sentence, QStringLiteral("Charged")};
}

static JobCharge possible(const QString &sentence)
{
    return {JobCharge::possible, sentence, sentence, QStringLiteral("May have been charged")};
}

JobCharge jobCharge(const LibraryStore &store, const GenerationJob &job)
{
    const RemoteState state = job.remoteState();
    const bool recorded = store.extraCharges().find(job.id);
    if (state == RemoteState::saved || store.tables().jobGenerations.first(job.id))
        return paid(QStringLiteral("It was charged, and its result was saved."));
    if (recorded && state == RemoteState::ended)
        return paid(QStringLiteral("It was charged, but its result is no longer to be had. Retry is a new purchase."));
    if (recorded || state == RemoteState::paid)
        return paid(QStringLiteral("It was charged; Retry fetches the paid result without a new purchase."));

    const bool credits = JobRecord{store.library(), job.id}.paysWithCredits();
    if (state == RemoteState::sending && !credits)
        return possible(QStringLiteral("It may have been charged; Retry sends it again, as a new purchase."));
    if (state == RemoteState::sending || state == RemoteState::accepted)
        return possible(QStringLiteral("It may have been charged; Retry fetches the paid result."));

    const QString nothing = QStringLiteral("Nothing was charged for it.");
    if (credits)
        return {JobCharge::none, QStringLiteral("No credits are taken for a generation that fails."), nothing,
            QStringLiteral("Nothing charged")};
    // The provider doesn't tell whether its model had begun on a job that failed or was cancelled.
    const QString rule = QStringLiteral("A request that fails before the model runs is not billed by fal.ai.");
    const bool sent = state == RemoteState::ended;
    return {sent ? JobCharge::possible : JobCharge::none, rule, sent ? rule : nothing, QStringLiteral("None recorded")};
}
