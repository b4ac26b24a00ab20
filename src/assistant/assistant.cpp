#include "assistant/assistant.h"

#include "assistant/rewrite_texts.h"
#include "base/error.h"

static const auto title = u"Improve Prompt with AI"_s; // by it the inspector finds what a prompt has cost

QCoro::Task<Rewrite> Assistant::rewrite(
    QString text, QString rules, QList<ReferenceBinding> references, std::optional<QUuid> projectID)
{
    const FalAssistant::Reply reply = co_await m_falAssistant.ask({.system = rules + referenceRules(text, references),
        .message = text,
        .title = title,
        .detail = text,
        .projectID = projectID});
    const QString rewritten = Rewrite::clean(reply.text);
    if (rewritten.isEmpty())
        throw PeloraError(u"The assistant returned nothing."_s);
    co_return {rewritten, {text, reply.credits, reply.cost}, reply.costText().value_or(QString())};
}

bool Assistant::rewriteWaits() const
{
    return m_falAssistant.progress(title) == FalAssistant::Progress::Waiting;
}
