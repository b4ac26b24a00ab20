/*
 * Has a language model improve prompts and offers the analysis of images. Both kinds of rewrite
 * build their rules and message, then go through askForRewrite(), which puts the question to
 * FalAssistant under one shared title and limits the length of the reply. They differ in how they
 * read it: plain text is cleaned, while the texts of a sound are parsed and merged into the given
 * ones.
 */
#include "assistant/assistant.h"

#include "assistant/analyze_view_model.h"
#include "assistant/audio_rules.h"
#include "assistant/rewrite_texts.h"
#include "base/error.h"
#include "billing/payment.h"
#include "shell/item_actions.h"
#include "shell/shell.h"
#include "store/library_store.h"

static const auto title = u"Improve Prompt with AI"_s; // by it the inspector finds what a prompt has cost

// m_falAssistant has to stay declared before m_reviews, which is constructed with it.
Assistant::Assistant(const Shell &shell, Payment &payment)
    : m_falAssistant(shell, payment)
    , m_reviews(shell, payment.billing(), m_falAssistant)
{
    // Items other than images get no choice, and so no analysis.
    const auto offer = [](const ItemTargets &items) -> std::optional<Choice> {
        if (items.clicked.type() != MediaType::image)
            return {};
        return Choice{
            .title = u"Analyze…"_s, .symbol = u"eye"_s, .tip = u"Have a language model list what is wrong and propose a fix"_s};
    };
    shell.itemActions.add(ItemMenu::analyze, ActionPlace::tool, offer,
        ItemActions::Panel{"Assistant/AnalyzePanel",
            [&shell, this](const QUuid &itemID) { return std::make_unique<AnalyzeViewModel>(shell, m_reviews, itemID); }});
}

QCoro::Task<FalAssistant::Reply> Assistant::askForRewrite(
    QString rules, QString message, QString detail, std::optional<QUuid> projectID)
{
    const FalAssistant::Question question{
        .system = rules, .message = message, .title = title, .detail = detail, .projectID = projectID};
    const FalAssistant::Reply reply = co_await m_falAssistant.ask(question); // GCC 12 breaks a question made in this line
    // The allowance grows with the message: for one of 100 characters, a reply of 20100 passes and
    // one of 20101 is refused.
    if (reply.text.size() > message.size() + 20'000)                         // a megabyte would make the prompt field stand still
        throw PeloraError(u"The rewrite is too long for a prompt, so yours was kept as it was. Try Improve again."_s);
    co_return reply;
}

QCoro::Task<Rewrite> Assistant::rewrite(
    QString text, QString rules, QList<ReferenceBinding> references, std::optional<QUuid> projectID)
{
    const FalAssistant::Reply reply = co_await askForRewrite(rules + referenceRules(text, references), text, text, projectID);
    const QString rewritten = Rewrite::clean(reply.text);
    // Checked after cleaning, since a reply that isn't empty may have nothing left by then.
    if (rewritten.isEmpty())
        throw PeloraError(u"The assistant returned nothing."_s);
    const Rewrite rewrite{rewritten, {text, reply.credits, reply.cost}, reply.costText().value_or(QString())};
    co_return rewrite;
}

QCoro::Task<Assistant::AudioRewrite> Assistant::rewriteAudio(
    AudioPromptImprovement texts, FalModel model, QMap<QString, QString> options, std::optional<QUuid> projectID)
{
    const QString rules = audioRules(model, options), question = audioQuestion(texts, model);
    const FalAssistant::Reply reply = co_await askForRewrite(rules, question, texts.text, projectID);
    const AudioPromptImprovement written = parseAudio(reply.text, model);
    texts.text = written.text;
    // Extras that the reply contains replace those with the same key; the others keep their
    // values.
    texts.extras.insert(written.extras);
    const AudioRewrite rewrite{texts, reply.costText().value_or(QString())};
    co_return rewrite;
}

QString Assistant::workingTitle() const
{
    // Progress is looked up by title, which plain and audio rewrites share, so this speaks for
    // both.
    const bool isBusyWithOthers = m_falAssistant.progress(title) == FalAssistant::Progress::Waiting;
    return isBusyWithOthers ? u"Waiting…"_s : u"Improving…"_s;
}
