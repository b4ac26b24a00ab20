/*
 * Notes in a job's row which account a credits request was sent with, and later tells whether that
 * is the account signed in now. Both sides use markFor(), an HMAC-SHA256 of the account keyed with
 * the request's ID, so the marks compare equal only for the same account and request.
 */
#include "jobs/credits_account.h"

#include "billing/payment.h"
#include "billing/signed_in_account.h"
#include "jobs/job_charge.h"

#include <QMessageAuthenticationCode>

// Of the account that is signed in; none while that isn't known. It is another one for each request, so that nobody learns which
// jobs are of one account.
static std::optional<QString> markFor(Payment &payment, const JobRecord &job)
{
    const std::optional<QString> account = signedInAccount(payment);
    const std::optional<GenerationRequest> request = job.request();
    if (!account || !request || !request->creditRequestID)
        return std::nullopt;
    const QByteArray key = request->creditRequestID->toRfc4122();
    const QByteArray mark = QMessageAuthenticationCode::hash(account->toUtf8(), key, QCryptographicHash::Sha256);
    return QString::fromLatin1(mark.toHex());
}

bool isOfOtherAccount(Payment &payment, const JobRecord &job)
{
    if (job.remoteState() != RemoteState::sending || !job.paysWithCredits() || !payment.account().signedIn())
        return false;
    const std::optional<QString> mark = creditsTries(*job.library, *job.row()).account;
    // An unknown account gives no mark, which differs from a noted one and so counts as another
    // account. Without a noted mark the answer is false.
    return mark && mark != markFor(payment, job);
}

PeloraError accountUnknown()
{
    return PeloraError(u"Pelora couldn’t find out which account is signed in. Please try again in a moment."_s);
}

void noteAccount(Payment &payment, const JobRecord &job)
{
    if (const GenerationJob *row = job.row()) {
        // Read, changed and written back whole, so that the other fields of the tries survive.
        CreditsTries tries = creditsTries(*job.library, *row);
        tries.account = markFor(payment, job);
        job.set(&GenerationJob::remoteHandleData, std::optional(encodeJson(tries)));
    }
}
