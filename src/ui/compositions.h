#pragma once

#include <QObject>

class QInputMethodEvent;

// What an input method still composes, the last syllable of any Korean word for one, becomes text before a click or touch does
// something, for the whole application. Else a button would read the text without it, and a click in the text would carry it
// along.
class Compositions : public QObject {
public:
    Compositions();

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    void end();
    bool comesAgain(const QInputMethodEvent &event);

    QString m_ended; // what has just become text
};
