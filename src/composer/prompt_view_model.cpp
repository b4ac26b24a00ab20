#include "composer/prompt_view_model.h"

#include "shell/app_bus.h"
#include "shell/commands.h"
#include "shell/shell.h"
#include "store/library_store.h"

PromptViewModel::PromptViewModel(const Shell &shell, ComposerState &state)
    : m_shell(shell)
    , m_state(state)
{
    connect(&state, &ComposerState::textReplaced, this, &PromptViewModel::textReplaced);
    connect(&state, &ComposerState::modeChanged, this, &PromptViewModel::placeholderChanged);
    connect(&state, &ComposerState::focusAsked, this, &PromptViewModel::focusAsked);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &PromptViewModel::begun);
    // Who goes on writing has read the message.
    connect(&state, &ComposerState::textChanged, this, [this] {
        if (!std::exchange(m_mentioning, false) && !m_state.text().isEmpty())
            m_state.dismissMessage();
    });
    m_mentions.references = [this] {
        return m_state.mode() == ComposerMode::generation ? m_state.request().orderedReferences() : QList<ReferenceBinding>();
    };
    const auto command = [&](MenuPlace place, const QString &title, const QString &keys) {
        shell.commands.add(
            place, [this, title, keys] { return Choice{.title = title, .action = [this] { m_state.focus(); }, .keys = keys}; });
    };
    command(FileMenu::focusPrompt, u"Focus Generation Input"_s, u"Ctrl+G"_s);
    command(WorkspaceMenu::focusPrompt, u"Focus Pelora Input"_s, u"Ctrl+L"_s);
}

void PromptViewModel::offerSaved(std::function<QList<SavedReferenceSuggestion>()> suggestions,
    std::function<std::optional<QString>(const QUuid &referenceID)> attach)
{
    m_mentions.saved = [this, suggestions = std::move(suggestions)] {
        return m_state.mode() == ComposerMode::generation ? suggestions() : QList<SavedReferenceSuggestion>();
    };
    m_mentions.attachSaved = [this, attach = std::move(attach)](const QUuid &referenceID) {
        const std::optional<QString> name = attach(referenceID);
        m_mentioning = name.has_value();
        return name;
    };
}

void PromptViewModel::leave() const
{
    Q_EMIT m_shell.bus.promptLeft();
}

QString PromptViewModel::placeholder() const
{
    return m_state.mode() == ComposerMode::command ? u"Tell Pelora what to do in your library…"_s
                                                   : u"Describe the image or edit you want to create…"_s;
}
