#pragma once

#include "composer/composer_state.h"
#include "composer/next_key.h"
#include "references/mentions.h"
#include "shell/part.h"

struct Shell;

// The field in which the user writes a prompt or a command.
class PromptViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(QString text READ text WRITE type NOTIFY textReplaced)
    Q_PROPERTY(QString placeholder READ placeholder NOTIFY placeholderChanged)

public:
    PromptViewModel(const Shell &shell, ComposerState &state);

    const QString &text() const { return m_state.text(); }
    void type(const QString &text) { m_state.updateLiveDraft(text); }
    QString placeholder() const;
    // For the @ menu: the saved references that can be attached now, and the way to attach one. That returns the @name, or none
    // when it has told the user why not.
    void offerSaved(std::function<QList<SavedReferenceSuggestion>()> suggestions,
        std::function<std::optional<QString>(const QUuid &referenceID)> attach);

    Q_INVOKABLE void goOn(QQuickItem *text, const QQuickItem *bar); // writing there, with the next prompt
    Q_INVOKABLE void stay() { m_nextKey.stop(); }                   // whatever comes next is for the text

Q_SIGNALS:
    void textReplaced(); // not by typing
    void placeholderChanged();
    void focusAsked();
    void begun(); // another workspace is open: what was written before is none of its business

private:
    const Shell &m_shell;
    ComposerState &m_state;
    NextKey m_nextKey;
    bool m_mentioning = false; // the next change of the text is the name of what was just attached, and no typing
    PART(Mentions, mentions)
};
