#pragma once

#include "composer/composer_state.h"
#include "composer/pelora_intent.h"

#include <QTimer>

// What the text in the prompt bar stands for, read after each pause in typing. It is for showing only: whoever carries out an
// instruction reads the text anew.
class IntentPreview : public QObject {
    Q_OBJECT

public:
    explicit IntentPreview(const ComposerState &state);

    const PeloraIntent &intent() const { return m_intent; } // its texts may be older: they aren't shown
    bool isEmpty() const { return m_isEmpty; }
    std::optional<qint64> mentionedSeconds() const { return m_mentionedSeconds; } // the length of clip that the text asks for

Q_SIGNALS:
    void changed();

private:
    void read();

    const ComposerState &m_state;
    QTimer m_pause;
    PeloraIntent m_intent;
    bool m_isEmpty = true;
    std::optional<qint64> m_mentionedSeconds;
};
