#pragma once

#include "composer/composer_state.h"
#include "shell/shell.h"
#include "ui/value_list.h"
#include "ui/view_model.h"

// A prompt that can be written with again.
struct EarlierPrompt {
    Q_GADGET
    QML_VALUE_TYPE(earlierPrompt)
    Q_PROPERTY(QString title MEMBER title)

public:
    QUuid id; // of a saved one
    QString title;
    QString text;
    bool operator==(const EarlierPrompt &) const = default;
};

// The panel with the prompts that the user has saved, and those that were sent last.
class PromptHistoryViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(bool savable READ isSavable NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *saved READ saved CONSTANT)
    Q_PROPERTY(QList<EarlierPrompt> recent READ recent NOTIFY changed)
    Q_PROPERTY(bool empty READ isEmpty NOTIFY changed)

public:
    PromptHistoryViewModel(const Shell &shell, ComposerState &state);

    Q_INVOKABLE void open(); // the panel opens: reads what was sent last

    bool isSavable() const { return m_state.hasPrompt(); }
    QAbstractItemModel *saved() { return &m_saved; }
    const QList<EarlierPrompt> &recent() const { return m_recent; }
    bool isEmpty() const { return m_saved.values().isEmpty() && m_recent.isEmpty(); }

    Q_INVOKABLE void save();
    Q_INVOKABLE void use(const EarlierPrompt &prompt);
    Q_INVOKABLE void remove(const EarlierPrompt &prompt);

Q_SIGNALS:
    void changed();

private:
    void followLibrary();

    const Shell &m_shell;
    ComposerState &m_state;
    ValueList<EarlierPrompt> m_saved;
    QList<EarlierPrompt> m_recent;
};
