#pragma once

#include "base/http.h"

#include <QCoroTask>
#include <QJsonObject>
#include <QStringList>

// Where the provider of hosted models lives. The user's key goes to its queue, storage and API, and nowhere else.
struct ProviderHosts {
    QUrl queue{u"https://queue.fal.run"_s};
    QUrl storage{u"https://rest.fal.ai"_s};
    QUrl api{u"https://api.fal.ai"_s};
    QUrl web{u"https://fal.ai"_s};
    QStringList domains{u"fal.ai"_s, u"fal.run"_s}; // refusals from these domains are about the key

    bool mayGetKey(const QUrl &url) const;
    bool own(const QUrl &url) const; // whether the address is in one of these domains
};

// How everything that asks the provider reaches it. Tests and the demo give the hosts of a stand-in.
struct ProviderSession {
    HttpSession *http;
    ProviderHosts hosts = {};
    std::function<bool()> offersCredits = {}; // whether the text for a refused key may advise paying with credits
};

// What an answer that is no success says about a request, or about the job that was made of it.
enum class Refusal {
    Final,   // the model objects to this request, by its content policy, say, or broke on it: each time the same
    Unknown, // there is no such job: it was cancelled in the queue, has been forgotten, or belongs to another account
    Account, // it is about the account, the key or the moment ("User is locked"): a result may be there all the same
    Later    // the provider is busy or down, or something on the way has answered: ask again
};
Refusal refusalOf(const HttpReply &reply);

// The provider answered, but not with a success.
class ProviderError : public PeloraError {
public:
    ProviderError(const HttpReply &reply, const ProviderSession &session);

    const int status;
    const Refusal refusal;
};

namespace ProviderHTTP {

// The values of the query are encoded, so they may hold anything.
QUrl address(const QUrl &host, const QString &path, const QList<std::pair<QString, QString>> &query);

// Adds the key. Throws PeloraError for an address that may not get it.
HttpRequest withKey(HttpRequest request, const QString &key, const ProviderHosts &hosts);

// Returns the reply of a success. Anything else is a ProviderError in the provider's own words, or what HttpSession fails with.
QCoro::Task<HttpReply> send(HttpRequest request, ProviderSession session, std::stop_token stop = {});
// The same, for replies that are a JSON object.
QCoro::Task<QJsonObject> sendForObject(HttpRequest request, ProviderSession session, std::stop_token stop = {});
// What sendForObject() makes of a reply.
QJsonObject objectOf(const HttpReply &reply, const ProviderSession &session);

// For what a paid job depends on: a GET that meets a busy server or a lost connection is repeated up to five times, each pause
// twice as long as the last. Returns the last reply, whatever its status.
QCoro::Task<HttpReply> sendPatiently(
    HttpSession *http, HttpRequest request, std::chrono::milliseconds firstPause, std::stop_token stop = {});

} // namespace ProviderHTTP
