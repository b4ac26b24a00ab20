#pragma once

#include "billing/credits_client.h"
#include "providers/generation_provider.h"

#include <QPointer>

class FalCatalog;
class Gateway;

// Work that credits pay for. By its id the gateway knows a repeat.
struct PaidWork {
    QString model; // empty for a command, which the gateway interprets
    QJsonObject input;
    QUuid id;
    QString feature;
};

// Sends it again, also after a stop, while its reply is lost: only the reply tells what there is to cancel. Throws RemoteJobEnded
// when the gateway refuses it, which costs nothing, and SubmissionUnclear when nobody knows.
QCoro::Task<CreditsOperation> submitOnce(QPointer<Gateway> gateway, CreditsClient client, PaidWork work);

// Runs requests at the gateway, paid with credits. It reports `submitting`, then the operation's id as `requestID`; there is no
// handle. A run that is given that id (`resume->requestID`) only looks the operation up. Any other sends the request under its
// `creditRequestID`, by which the gateway knows a repeat. How a run fails tells what may be done next:
//
//   RemoteJobEnded      the gateway has said "failed", or refused the request. Nothing is charged; another try needs a new id.
//   SubmissionUnclear   the request was sent and no operation came back, so credits may be held or spent.
//   anything else       this run has sent nothing, or has reported the operation; what an earlier run sent still stands.
//
// A stop never cancels the operation: one that comes during the submit waits for the id and reports it, for
// Gateway::cancelCredits.
class CreditsImageProvider : public GenerationProvider {
public:
    CreditsImageProvider(Gateway &gateway, const FalCatalog &catalog);

    QList<ModelOption> listModels() const override;
    QCoro::Task<QList<GeneratedOutput>> generateImage(GenerationRun run) override;
    QCoro::Task<CancelOutcome> cancelJob(RemoteHandle handle, QString key) override;

private:
    Gateway &m_gateway;
    const FalCatalog &m_catalog;
};
