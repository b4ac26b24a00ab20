#pragma once

#include <QPointer>
#include <QQuickItem>

class QKeyEvent;

// Marks the repeats of a held key as such, for the whole application. On X11, Qt 6.4 lets about half of them pass for presses,
// and whoever acts on a press would do it again and again: pay, say. Such a repeat has the time of its key's last release, which
// a press never has. Buttons don't hear of repeats at all: a key clicks a button once, and only if it went down there.
class KeyRepeats : public QObject {
public:
    KeyRepeats();

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    bool clicksAgain(QObject *window, const QKeyEvent &key);

    quint32 m_released = 0; // the key, as the keyboard names it
    quint64 m_releasedAt = 0;
    bool m_repeating = false;
    QPointer<QQuickItem> m_pressed; // what had the keyboard as the last key went down
};
