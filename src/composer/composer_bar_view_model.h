#pragma once

#include "composer/composer_state.h"

#include <QtQml/qqmlregistration.h>

// What the prompt bar shows around its controls: the status line, and what it is used for.
class ComposerBarViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(bool generating READ isGenerating WRITE setGenerating NOTIFY modeChanged) // or else commanding
    Q_PROPERTY(bool hasMessage READ hasMessage NOTIFY messageChanged)
    Q_PROPERTY(QString message READ message NOTIFY messageChanged)
    Q_PROPERTY(bool isError READ isError NOTIFY messageChanged)
    Q_PROPERTY(bool hasReferences READ hasReferences NOTIFY requestChanged)

public:
    explicit ComposerBarViewModel(ComposerState &state);

    bool isGenerating() const { return m_state.mode() == ComposerMode::generation; }
    void setGenerating(bool generating);
    bool hasMessage() const { return m_state.message().has_value(); }
    QString message() const { return m_state.message().value_or(QString()); }
    bool isError() const { return m_state.isError(); }
    Q_INVOKABLE void dismissMessage() { m_state.dismissMessage(); }
    bool hasReferences() const { return !m_state.request().referenceIDs.isEmpty(); }

Q_SIGNALS:
    void modeChanged();
    void messageChanged();
    void requestChanged();

private:
    ComposerState &m_state;
};
