#pragma once

#include "base/files.h"
#include "billing/credits_client.h"
#include "model/request.h"

// What the language model is asked.
struct AssistantQuestion {
    QString system; // tells the model what to do
    QString message;
    QString picture = {}; // the path of one that goes along
    std::optional<CommandContext> command = {}; // the message is a command for this window, which only the gateway can read
    QString feature = {}; // for usage counts, if it is neither a review nor a rewrite

    // What the ledger says of it
    QString title;
    QString detail;
    std::optional<QUuid> projectID = {};
    std::optional<QUuid> assetID = {};

    QByteArray forLater = {}; // what has to be known to use the answer after a restart, when whoever asked is gone
};
template<>
inline constexpr auto describe<AssistantQuestion> = table("AssistantQuestion", field("system", &AssistantQuestion::system),
    field("message", &AssistantQuestion::message), field("picture", &AssistantQuestion::picture),
    field("command", &AssistantQuestion::command), field("feature", &AssistantQuestion::feature),
    field("title", &AssistantQuestion::title), field("detail", &AssistantQuestion::detail),
    field("projectID", &AssistantQuestion::projectID), field("assetID", &AssistantQuestion::assetID),
    field("forLater", &AssistantQuestion::forLater));

struct AssistantReply {
    QString text;
    std::optional<double> cost;    // in dollars
    std::optional<double> credits; // none when the own key has paid

    std::optional<QString> costText() const;
};
template<>
inline constexpr auto describe<AssistantReply> = table("AssistantReply", field("text", &AssistantReply::text),
    field("cost", &AssistantReply::cost), field("credits", &AssistantReply::credits));

// A question whose answer will be paid for, or may be. It stands in a file of its own until the answer is where it is wanted. If
// the application ends before, the next start finds it there:
//
//   .pelora/questions/<id>.json
struct AcceptedQuestion {
    QUuid id = QUuid::createUuid(); // also that of its charge, and by which the gateway knows it, so that it is paid once
    QByteArray asked;               // the same whenever this is asked
    AssistantQuestion question;
    ProviderID payer = ProviderID::fal;
    QByteArray purchase; // for AnswerPurchase::resume(); empty until the gateway has said that it has the question
    std::optional<AssistantReply> reply; // that nobody has wanted yet; its charge is in the ledger

    // Whether the answer may be fetched without being asked for: it is to be had, and the user has ordered it with this key.
    bool isOrderedWith(const QString &key) const;

    // For workers. The first two throw PeloraError.
    void save(const Folder &workspace) const;
    void remove(const Folder &workspace) const;
    static QList<AcceptedQuestion> in(const Folder &workspace); // without those that can't be read
};
template<>
inline constexpr auto describe<AcceptedQuestion> = table("AcceptedQuestion", field("id", &AcceptedQuestion::id),
    field("asked", &AcceptedQuestion::asked), field("question", &AcceptedQuestion::question),
    field("payer", &AcceptedQuestion::payer), field("purchase", &AcceptedQuestion::purchase),
    field("reply", &AcceptedQuestion::reply));
