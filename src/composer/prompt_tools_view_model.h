/*
 * Gives QML a rewrite of the prompt that can be undone, as two calls and four read-only properties
 * that share one signal. The text itself stays in ComposerState, which is held by reference and
 * has to outlive this object.
 */
#pragma once

#include "composer/prompt_history_view_model.h"
#include "shell/part.h"

class Assistant;
class Payment;

// Has the language model write the prompt anew, and takes that back.
class PromptToolsViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(bool improvable READ isImprovable NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString tip READ tip NOTIFY changed)
    Q_PROPERTY(bool undoable READ isUndoable NOTIFY changed)

public:
    PromptToolsViewModel(const Shell &shell, Payment &payment, Assistant &assistant, ComposerState &state);

    bool isImprovable() const { return !busy() && m_state.hasPrompt(); }
    QString title() const;
    QString tip() const;
    bool isUndoable() const { return m_state.beforeRewrite().has_value(); }

    Q_INVOKABLE void improve();
    Q_INVOKABLE void undo();

Q_SIGNALS:
    void changed();

private:
    void follow();
    QString rules() const;
    void accept(const Rewrite &rewrite);

    const Shell &m_shell;
    Assistant &m_assistant;
    ComposerState &m_state;
    // Set at construction and whenever billing changes; tip() puts it into its sentence.
    QString m_price;
    // Last pair that follow() saw, starting with (false, false).
    std::pair<bool, bool> m_shown; // whether there is a text, and something to undo
    // Uses m_shell and m_state, so it stands below them: members are initialized in the order of
    // their declaration.
    PART(PromptHistoryViewModel, history, m_shell, m_state)
};
