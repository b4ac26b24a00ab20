#include "jobs/job_charge.h"

#include "base/json.h"
#include "jobs/job_record.h"
#include "store/library_store.h"

static JobCharge paid(const QString &sentence, bool again = false)
{
    return {JobCharge::paid, sentence, sentence, u"Charged"_s, again ? sentence : QString()};
}

static JobCharge possible(const QString &sentence, bool again = false)
{
    const QString question = again ? sentence + u" Check the requests in your fal.ai account first."_s : QString();
    return {JobCharge::possible, sentence, sentence, u"May have been charged"_s, question};
}

CreditsTries creditsTries(const Library &library, const GenerationJob &job)
{
    const QByteArray stored = library.read(&job, &GenerationJob::remoteHandleData).value_or(QByteArray());
    const std::optional<CreditsTries> tries = decodeJsonIfValid<CreditsTries>(stored);
    // Earlier versions have stored only the first member, as plain text.
    return tries ? *tries : CreditsTries{.ownKey = fromRawText<RemoteState>(QString::fromUtf8(stored))};
}

JobCharge jobCharge(const LibraryStore &store, const GenerationJob &job)
{
    const RemoteState state = job.remoteState();
    const bool recorded = store.extraCharges().find(job.id);
    if (state == RemoteState::saved || store.tables().jobGenerations.first(job.id))
        return paid(u"It was charged, and its result was saved."_s);
    if (recorded && state == RemoteState::ended)
        return paid(u"It was charged, but its result is no longer to be had. Retry is a new purchase."_s, true);
    if (recorded || state == RemoteState::paid)
        return paid(u"It was charged; its result can be fetched without a new purchase."_s);

    const bool credits = JobRecord{store.library(), job.id}.paysWithCredits();
    if (state == RemoteState::sending && !credits)
        return possible(u"It may have been charged; Retry sends it again, as a new purchase."_s, true);
    if (state == RemoteState::sending || state == RemoteState::accepted)
        return possible(u"It may have been charged; its result can be fetched without a new purchase."_s);

    const CreditsTries before = credits ? creditsTries(*store.library(), job) : CreditsTries();
    if (before.otherAccount) {
        const QString sentence = u"No credits were taken, but an earlier try may have been charged to another Pelora account."_s;
        return {JobCharge::possible, sentence, sentence, u"May have been charged"_s, sentence};
    }
    if (before.ownKey) {
        return possible(u"No credits were taken, but an earlier try may have been charged to your fal.ai key."_s,
            before.ownKey == RemoteState::sending);
    }

    const QString nothing = u"Nothing was charged for it."_s;
    if (credits)
        return {JobCharge::none, u"No credits are taken for a generation that fails."_s, nothing, u"Nothing charged"_s};
    // The provider doesn't tell whether its model had begun on a job that failed or was cancelled.
    const QString rule = u"A request that fails before the model runs is not billed by fal.ai."_s;
    const bool sent = state == RemoteState::ended;
    return {sent ? JobCharge::possible : JobCharge::none, rule, sent ? rule : nothing, u"None recorded"_s};
}

QString failureText(const LibraryStore &store, const GenerationJob &job)
{
    QString reason = job.errorMessage ? outcomeOf(job) : u"the request failed"_s;
    if (!reason.endsWith(u'.'))
        reason += u'.';
    return reason + u' ' + jobCharge(store, job).sentence;
}
