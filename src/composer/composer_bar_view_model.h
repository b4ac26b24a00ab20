/*
 * Offers the composer state to QML as properties. Apart from the fixed list of modes, the getters
 * read the state anew at each call, and its signals, passed on under the same names, tell QML when
 * to read again. A new mode and a dismissed message go straight back to the state.
 */
#pragma once

#include "composer/composer_state.h"
#include "ui/choice_chip.h"

// What the prompt bar shows around its controls: the status line, and what it is used for.
class ComposerBarViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(QList<ChipChoice> modes READ modes CONSTANT)
    Q_PROPERTY(QString mode READ mode WRITE setMode NOTIFY modeChanged)
    Q_PROPERTY(bool generating READ isGenerating NOTIFY modeChanged)
    Q_PROPERTY(bool hasMessage READ hasMessage NOTIFY messageChanged)
    Q_PROPERTY(QString message READ message NOTIFY messageChanged)
    Q_PROPERTY(bool isError READ isError NOTIFY messageChanged)
    Q_PROPERTY(QList<Choice> repairs READ repairs NOTIFY repairsChanged)
    Q_PROPERTY(bool hasReferences READ hasReferences NOTIFY requestChanged)

public:
    explicit ComposerBarViewModel(ComposerState &state);

    static QList<ChipChoice> modes();
    QString mode() const { return rawText(m_state.mode()); }
    void setMode(const QString &mode);
    bool isGenerating() const { return m_state.mode() == ComposerMode::generation; }
    bool hasMessage() const { return m_state.message().has_value(); }
    // An absent message reads as an empty string here; hasMessage() tells the two apart.
    QString message() const { return m_state.message().value_or(QString()); }
    bool isError() const { return m_state.isError(); }
    Q_INVOKABLE void dismissMessage() { m_state.dismissMessage(); }
    const QList<Choice> &repairs() const { return m_state.repairs(); }
    bool hasReferences() const { return !m_state.request().referenceIDs.isEmpty(); }

Q_SIGNALS:
    void modeChanged();
    void messageChanged();
    void repairsChanged();
    void requestChanged();

private:
    // Held by reference, so the state has to outlive this object.
    ComposerState &m_state;
};
