#pragma once

#include "base/http.h"
#include "base/json.h"

#include <QCoroTask>

// One piece of paid work at the gateway. Amounts are microcredits, a million to the credit.
struct CreditsOperation {
    struct File {
        QUrl url;
        std::optional<QString> label;
    };
    struct Result {
        std::optional<QJsonObject> action; // of an interpreted command
        std::optional<QList<File>> images; // clips and sounds, too
        std::optional<QString> output;     // of a model that answers with a text
        std::optional<qint64> seed;
        std::optional<QString> providerRequestID;
    };

    QString id;
    QString kind;
    QString state; // "queued", "running", "complete", "failed" or "uncertain"
    qint64 reserved = 0;
    qint64 charged = 0;
    std::optional<Result> result;
    std::optional<QString> failure;

    bool isComplete() const { return state == u"complete" || state == u"completed"; }
};
template<>
inline constexpr auto describe<CreditsOperation::File> = table(
    "File", field("url", &CreditsOperation::File::url), field("label", &CreditsOperation::File::label));
template<>
inline constexpr auto describe<CreditsOperation::Result> = table("Result", field("action", &CreditsOperation::Result::action),
    field("images", &CreditsOperation::Result::images), field("output", &CreditsOperation::Result::output),
    field("seed", &CreditsOperation::Result::seed), field("providerRequestID", &CreditsOperation::Result::providerRequestID));
template<>
inline constexpr auto describe<CreditsOperation> = table("CreditsOperation", field("id", &CreditsOperation::id),
    field("kind", &CreditsOperation::kind, Missing::Default), field("state", &CreditsOperation::state),
    field("reserved", &CreditsOperation::reserved, Missing::Default),
    field("charged", &CreditsOperation::charged, Missing::Default), field("result", &CreditsOperation::result),
    field("failure", &CreditsOperation::failure));

// What the gateway needs to know of the window to interpret a command.
struct CommandContext {
    QStringList projects;
    qint64 selectionCount = 0;
    QString currentProject;
};
template<>
inline constexpr auto describe<CommandContext> = table("CommandContext", field("projects", &CommandContext::projects),
    field("selectionCount", &CommandContext::selectionCount), field("currentProject", &CommandContext::currentProject));

// The gateway answered, but not with a success.
class GatewayError : public PeloraError {
public:
    GatewayError(int status, const QString &message)
        : PeloraError(message)
        , status(status)
    {
    }
    const int status;
};

// Speaks docs/gateway.md. A value, made by `Gateway`; what it has begun goes on without it.
class CreditsClient {
public:
    // The address that a text names, without a path. Throws PeloraError unless it may be trusted with a token.
    static QUrl gateway(const QString &address);
    static QString display(qint64 microcredits); // "1,234.5"

    struct Message {
        std::optional<QByteArray> body = {}; // none: GET
        QString idempotencyKey = {};
        QByteArray contentType = "application/json";
        std::chrono::seconds timeout{30};
        QString feature = {};
    };
    // The JSON of a success. Anything else is a GatewayError, or what HttpSession fails with.
    QCoro::Task<QJsonValue> send(const QString &path, const Message &message, std::stop_token stop = {}) const;
    QCoro::Task<QJsonValue> get(const QString &path, std::stop_token stop = {}) const;
    QCoro::Task<QJsonValue> post(const QString &path, const QJsonObject &body, const QString &idempotencyKey = {}) const;

    QCoro::Task<QString> upload(const QByteArray &bytes, const QString &type, std::stop_token stop = {}) const; // its address
    // They can't be stopped: a request that is cut off may hold credits, and then nobody could cancel it.
    QCoro::Task<CreditsOperation> submit(
        const QString &model, const QJsonObject &input, const QString &idempotencyKey, const QString &feature = {}) const;
    QCoro::Task<CreditsOperation> interpret(const QJsonObject &command, const QString &idempotencyKey) const;

    QCoro::Task<CreditsOperation> operation(const QString &id, std::stop_token stop = {}) const;
    QCoro::Task<CreditsOperation> cancel(const QString &id) const;
    // Looks at it once a second until it is complete, and tells `seen` of every other look. Throws RemoteJobEnded for "failed",
    // and a plain PeloraError for "uncertain" and when the seconds are over: then credits may still be held.
    using Seen = std::function<QCoro::Task<>(CreditsOperation)>;
    QCoro::Task<CreditsOperation> wait(CreditsOperation operation, int seconds, std::stop_token stop = {}, Seen seen = {}) const;
    QUrl fileAddress(const QUrl &given) const; // where a result's file is; empty when that may not be asked
    // A file of a result. The token goes along only to the gateway itself.
    QCoro::Task<HttpReply> download(const QUrl &url, const QString &file, std::stop_token stop = {}) const;

    QUrl baseURL;
    QString token; // empty: none is sent
    HttpSession *session;
    std::chrono::milliseconds pollEvery{1000};
};
