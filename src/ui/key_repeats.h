#pragma once

#include <QAbstractNativeEventFilter>
#include <QObject>

#include <bitset>

// Marks the repeats of a held key as such, for the whole application. On X11, Qt 6.4 lets about half of them pass for presses,
// and whoever acts on a press would do it again and again: pay, say. There such a repeat has the time of its key's last release,
// which a press never has.
class KeyRepeats : public QObject, public QAbstractNativeEventFilter {
public:
    KeyRepeats();

    bool nativeEventFilter(const QByteArray &type, void *message, qintptr *result) override;

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    quint8 m_released = 0; // the last key on X11, by its number there
    quint32 m_releasedAt = 0;
    std::bitset<256> m_repeated; // those whose last press there was a repeat
    std::bitset<256> m_down;     // those that were pressed there, and haven't been released yet as far as Qt has told
    bool m_repeating = false;
    quint8 m_lastUp = 0; // the last key that Qt has told of as released, on any platform
    quint32 m_lastUpAt = 0;
};
