/*
 * Ties the text field to the composer state: it passes the state's signals on to QML, adds two
 * menu commands that focus the field, and feeds the @ menu. After goOn(), m_nextKey waits for a
 * key until the text changes, focus is asked for or stay() is called. The flag m_mentioning links
 * the @ menu to the handler of text changes, so that a name written by the menu doesn't count as
 * typing.
 */
#include "composer/prompt_view_model.h"

#include "shell/alerts.h"
#include "shell/app_bus.h"
#include "shell/commands.h"
#include "shell/shell.h"
#include "store/library_store.h"
#include "ui/edit_focus.h"

#include <QQuickWindow>

PromptViewModel::PromptViewModel(const Shell &shell, ComposerState &state)
    : m_shell(shell)
    , m_state(state)
{
    connect(&state, &ComposerState::textReplaced, this, &PromptViewModel::textReplaced);
    connect(&state, &ComposerState::modeChanged, this, &PromptViewModel::placeholderChanged);
    connect(&state, &ComposerState::focusAsked, this, &PromptViewModel::focusAsked);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &PromptViewModel::begun);
    connect(&state, &ComposerState::textChanged, &m_nextKey, &NextKey::stop);
    connect(&state, &ComposerState::focusAsked, &m_nextKey, &NextKey::stop);
    connect(&m_nextKey, &NextKey::isForPage, &shell.bus, &AppBus::promptLeft);
    // Who goes on writing has read the message.
    connect(&state, &ComposerState::textChanged, this, [this] {
        // The flag is read and cleared in one step, so it spares the message for a single change:
        // the name that the @ menu writes. The next keystroke dismisses it. A text that becomes
        // empty leaves the message too.
        if (!std::exchange(m_mentioning, false) && !m_state.text().isEmpty())
            m_state.dismissMessage();
    });
    // The mode is asked at each call, so the menu has no references as soon as the mode is another
    // one.
    m_mentions.references = [this] {
        return m_state.mode() == ComposerMode::generation ? m_state.request().orderedReferences() : QList<ReferenceBinding>();
    };
    const auto command = [&](MenuPlace place, const QString &title, const QString &keys) {
        // Title and keys are copied, as these functions are called after the constructor has
        // returned.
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
        // Without a name nothing gets written, so the next change is typing and may dismiss the
        // error.
        m_mentioning = name.has_value();
        return name;
    };
}

// The first accent of the next prompt would get lost elsewhere, and an input method's first letter. Whoever types in another text
// by now, chooses or answers something goes on doing so.
void PromptViewModel::goOn(QQuickItem *text, const QQuickItem *bar)
{
    // If the focus is already inside the item, the tests below are skipped. Returning from them
    // means that no key is awaited either.
    if (!text->isAncestorOf(focusedText(text->window()))) {
        if (!text->isVisible() || !isKeyboardFree() || m_shell.alerts.asking())
            return;
        text->forceActiveFocus();
    }
    m_nextKey.await(*text, *bar);
}

QString PromptViewModel::placeholder() const
{
    return m_state.mode() == ComposerMode::command ? u"Tell Pelora what to do in your library…"_s
                                                   : u"Describe the image or edit you want to create…"_s;
}
