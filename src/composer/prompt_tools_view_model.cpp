/*
 * Has the assistant rewrite the prompt under rules that fit the request, and puts the answer in
 * place if the text is still the one that was sent. The path runs from improve() through rules()
 * and the assistant's run to accept(); undo() puts back the text that the composer state keeps
 * from before. Title, tip and flags are computed when read, so the rest of the code only has to
 * emit changed() at the right times.
 */
#include "composer/prompt_tools_view_model.h"

#include "assistant/assistant.h"
#include "assistant/rewrite_texts.h"
#include "billing/payment.h"
#include "store/library_store.h"

#include <algorithm>

PromptToolsViewModel::PromptToolsViewModel(const Shell &shell, Payment &payment, Assistant &assistant, ComposerState &state)
    : m_shell(shell)
    , m_assistant(assistant)
    , m_state(state)
{
    const auto findPrice = [this] {
        m_price = m_assistant.falAssistant().priceText(1);
        Q_EMIT changed();
    };
    connect(&payment.billing(), &BillingState::changed, this, findPrice);
    // The tip names a price before billing first reports a change.
    findPrice();
    connect(&state, &ComposerState::textChanged, this, &PromptToolsViewModel::follow);
    // title() and isImprovable() depend on busy(), but their properties listen to changed() only.
    connect(this, &ViewModel::busyChanged, this, &PromptToolsViewModel::changed);
    connect(&assistant.falAssistant(), &FalAssistant::progressChanged, this, &PromptToolsViewModel::changed);
    state.reportErrorsOf(*this);
}

// Most keystrokes change nothing here.
void PromptToolsViewModel::follow()
{
    const std::pair now(m_state.hasPrompt(), isUndoable());
    // The new pair is stored and the old one compared. The first letter in an empty field turns
    // (false, false) into (true, false) and is signalled; the second letter leaves the pair as it
    // is.
    if (std::exchange(m_shown, now) != now)
        Q_EMIT changed();
}

QString PromptToolsViewModel::title() const
{
    return busy() ? m_assistant.workingTitle() : u"Improve Prompt with AI"_s;
}

QString PromptToolsViewModel::tip() const
{
    if (!m_state.hasPrompt())
        return u"Improve Prompt with AI: type a prompt first, then click to have it rewritten with more useful detail"_s;
    return u"Improve Prompt with AI: rewrite this prompt, adding detail a model can use. %1 Can be undone."_s.arg(m_price);
}

// What exists already fixes how things look, so a direction for it needs other words than the prompt of something new.
QString PromptToolsViewModel::rules() const
{
    const GenerationRequest &request = m_state.request();
    const QList<ReferenceBinding> references = request.orderedReferences();
    if (!references.isEmpty()) {
        // Null when no generation is found for the image; the rules then go without a description.
        const Generation *made = m_shell.store.tables().generationIndex.first(references.first().assetID);
        const auto description = made ? std::optional(made->prompt) : std::nullopt;
        if (request.relationship == RelationshipType::imageToVideo)
            return PromptSource{PromptSource::animate, description}.rules();
        if (references.first().role == u"Edit source"_s)
            return PromptSource{PromptSource::edit, description}.rules();
    }
    // Also reached with references attached, if the first is neither to be animated nor an "Edit
    // source". One video model among those chosen is enough to make this true.
    return rulesForNew(std::ranges::any_of(
        m_state.models().chosenModels(), [](const ComparisonModel &each) { return each.model.mediaType == MediaType::video; }));
}

void PromptToolsViewModel::improve()
{
    if (isImprovable())
        run(m_assistant.rewrite(m_state.text(), rules(), m_state.request().orderedReferences(), m_state.projectID()),
            [this](const Rewrite &rewrite) { accept(rewrite); });
}

void PromptToolsViewModel::accept(const Rewrite &rewrite)
{
    if (m_state.text() != rewrite.improvement.from)
        return; // what was typed meanwhile counts
    // Stands before the text is taken: if it throws, the prompt stays as it was.
    rewrite.requireNames();
    m_state.takeRewrite(rewrite);
    // isUndoable() is asked after takeRewrite(), so the hint about Undo tells how things stand
    // now.
    m_state.report(u"Prompt rewritten"_s + (rewrite.cost.isEmpty() ? QString() : u" · "_s + rewrite.cost) + u'.'
        + (isUndoable() ? u" Click Undo to go back."_s : QString()));
}

void PromptToolsViewModel::undo()
{
    if (const std::optional<QString> before = m_state.beforeRewrite())
        m_state.setText(*before);
}
