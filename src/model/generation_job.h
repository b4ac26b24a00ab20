#pragma once

#include "base/date.h"
#include "base/fields.h"
#include "model/stored.h"

#include <QByteArray>
#include <QString>
#include <QUuid>

#include <optional>

struct GenerationRequest;

// As they are stored.
namespace JobStatus {
inline constexpr QLatin1String queued("queued"), generating("generating"), completed("completed"), failed("failed"),
    cancelled("cancelled");
}

// The detail of a job that was running when the application ended. Retrying it goes on with the remote job.
inline constexpr QLatin1String interruptedDetail("Interrupted");

// How far a job's request has come with whoever runs it. It decides what Retry does, and what may be said about money.
enum class RemoteState {
    unsent,   // nothing went out, or it was refused at the door
    sending,  // it may have gone out, and no answer came
    accepted, // the remote job is known, its outcome isn't
    paid,     // the model has finished; the result isn't in the library yet
    ended,    // it is over for good, without a result: failed, refused or cancelled
    saved     // the result is in the library
};
template<>
inline constexpr auto rawValues<RemoteState> = std::to_array<const char *>(
    {"unsent", "sending", "accepted", "paid", "ended", "saved"});

// One request to a model: queued, running or finished.
struct GenerationJob {
    QUuid id;
    std::optional<QUuid> projectID; // the project that gets the outputs; none for the Inbox
    Stored<QByteArray> requestData; // its GenerationRequest
    Date createdAt;
    std::optional<Date> finishedAt;
    QString status; // one of JobStatus
    std::optional<QString> errorMessage;
    std::optional<QString> providerRequestID;
    Stored<std::optional<QByteArray>> remoteHandleData; // its RemoteHandle, once the provider has accepted it
    QString detail;                                     // one line of progress or outcome
    bool saveOriginal = false;                          // save the result without its marked areas being worked in
    QString remoteStateRaw = u""_s;                     // read through remoteState()
    bool sheetDeleted = false; // the contact sheet of its comparison was deleted for good, and isn't made anew

    // The library derives these fields from the request.
    std::optional<QUuid> comparisonID;
    std::optional<qint64> comparisonOrder;
    bool hasMarks = false;
    std::optional<QUuid> storyShot; // the shot of a storyboard that it draws or animates
    bool animates = false;          // it makes a clip that begins with a picture

    GenerationJob() = default;
    GenerationJob(std::optional<QUuid> projectID, const GenerationRequest &request);

    bool isActive() const { return status == JobStatus::queued || status == JobStatus::generating; }
    RemoteState remoteState() const;
};
template<>
inline constexpr auto describe<GenerationJob> = table("GenerationJob", field("id", &GenerationJob::id),
    field("projectID", &GenerationJob::projectID), field("requestData", &GenerationJob::requestData),
    field("createdAt", &GenerationJob::createdAt), field("finishedAt", &GenerationJob::finishedAt),
    field("status", &GenerationJob::status), field("errorMessage", &GenerationJob::errorMessage),
    field("providerRequestID", &GenerationJob::providerRequestID), field("remoteHandleData", &GenerationJob::remoteHandleData),
    field("detail", &GenerationJob::detail), field("saveOriginal", &GenerationJob::saveOriginal, Missing::Default),
    field("remoteStateRaw", &GenerationJob::remoteStateRaw, Missing::Default),
    field("sheetDeleted", &GenerationJob::sheetDeleted, Missing::Default));
