#pragma once

#include <QObject>

// Marks the repeats of a held key as such, for the whole application. On X11, Qt 6.4 lets about half of them pass for presses,
// and whoever acts on a press would do it again and again: pay, say. Such a repeat has the time of its key's last release, which
// a press never has.
class KeyRepeats : public QObject {
public:
    KeyRepeats();

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    quint32 m_released = 0; // the key, as the keyboard names it
    quint64 m_releasedAt = 0;
    bool m_repeating = false;
};
