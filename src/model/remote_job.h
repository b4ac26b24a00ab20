#pragma once

#include "base/fields.h"
#include "model/generation_cost.h"

#include <QString>
#include <QUrl>

#include <optional>

// A job on a remote queue. Jobs keep its JSON, so that a retry reconnects instead of paying again.
struct RemoteHandle {
    QString requestID;
    QUrl statusURL;
    QUrl resultURL;
    QUrl cancelURL;
    bool operator==(const RemoteHandle &) const = default;
};
template<>
inline constexpr auto describe<RemoteHandle> = table("RemoteHandle", field("requestID", &RemoteHandle::requestID),
    field("statusURL", &RemoteHandle::statusURL), field("resultURL", &RemoteHandle::resultURL),
    field("cancelURL", &RemoteHandle::cancelURL));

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
    QString file; // absolute path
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
