#pragma once

#include "base/date.h"
#include "base/json.h"
#include "model/generation_cost.h"

#include <QString>
#include <QUrl>

#include <optional>

// What a provider has answered for a finished job. It forgets that after an hour, but keeps the files that it names for days.
struct RemoteResult {
    QJsonObject reply;
    std::optional<double> billedUnits; // of the list price; none while the provider doesn't say
    bool operator==(const RemoteResult &) const = default;
};
template<>
inline constexpr auto describe<RemoteResult> = table(
    "RemoteResult", field("reply", &RemoteResult::reply), field("billedUnits", &RemoteResult::billedUnits));

// A job on a remote queue, and what is known of it. Jobs keep its JSON, so that a retry reconnects instead of paying again.
struct RemoteHandle {
    QString requestID;
    QUrl statusURL;
    QUrl resultURL;
    QUrl cancelURL;
    std::optional<Date> knownAt;        // when the provider last knew the job, to ten minutes
    std::optional<bool> finished;       // the model has finished, so the job is paid
    std::optional<bool> cancelled;      // the provider was asked to cancel it, and may drop it at any time
    std::optional<RemoteResult> result; // until its files are in the library
    bool operator==(const RemoteHandle &) const = default;
};
template<>
inline constexpr auto describe<RemoteHandle> = table("RemoteHandle", field("requestID", &RemoteHandle::requestID),
    field("statusURL", &RemoteHandle::statusURL), field("resultURL", &RemoteHandle::resultURL),
    field("cancelURL", &RemoteHandle::cancelURL), field("knownAt", &RemoteHandle::knownAt),
    field("finished", &RemoteHandle::finished), field("cancelled", &RemoteHandle::cancelled),
    field("result", &RemoteHandle::result));

// The JSON of a handle, signed with the own key that pays for its job. Anybody may have written into a workspace, so only what
// the user's key has signed is followed without being asked for.
QByteArray signedHandle(const RemoteHandle &handle, const QString &key);
bool isSignedWith(const QByteArray &stored, const QString &key);

// One progress message of a provider.
struct ProviderUpdate {
    QString message;
    bool submitting = false;            // the request is sent next; until a handle comes, nobody knows if it was accepted
    std::optional<RemoteHandle> handle; // set once the provider has accepted the job
    std::optional<QString> requestID;
    std::optional<GenerationCost> charge; // what was paid for a result that isn't saved yet
    bool operator==(const ProviderUpdate &) const = default;
};

// One downloaded output. It stays on disk: a clip may be larger than memory.
struct GeneratedOutput {
    QString file; // absolute path; empty when its file is no longer to be had
    QString ext;  // the extension that the saved file gets, without a dot
    std::optional<qint64> seed;
    std::optional<GenerationCost> cost;
    std::optional<QString> label;
    bool blocked = false; // the provider's safety check made the picture black; it is paid all the same
    bool operator==(const GeneratedOutput &) const = default;
};

// One reference as a provider gets it.
struct ReferenceInput {
    QString file; // absolute path
    bool operator==(const ReferenceInput &) const = default;
};
