#include "ui/key_repeats.h"

#include <QGuiApplication>
#include <QKeyEvent>

namespace {

// The beginning of each message about a key from an X server
struct XKey {
    quint8 type;
    quint8 key;
    quint16 number;
    quint32 time;
};

class Repeat : public QKeyEvent {
public:
    explicit Repeat(const QKeyEvent &press)
        : QKeyEvent(press)
    {
        m_autoRepeat = true;
    }
};

} // namespace

KeyRepeats::KeyRepeats()
{
    qApp->installEventFilter(this);
    qApp->installNativeEventFilter(this);
}

// An input method may hand a key on later and without its time, as fcitx5 does, so only the server's own words tell of a repeat.
bool KeyRepeats::nativeEventFilter(const QByteArray &type, void *message, qintptr *)
{
    if (type != "xcb_generic_event_t")
        return false;
    const XKey &told = *static_cast<const XKey *>(message);
    const int kind = told.type & 0x7f; // the rest says whether another program has sent it
    constexpr int press = 2, release = 3;
    if (kind == press) {
        // A program that types for the user may give its keys no time: they are never repeats.
        const bool repeats = told.time != 0 && told.key == m_released && told.time == m_releasedAt;
        m_repeated[told.key] = repeats;
        m_down[told.key] = m_down[told.key] || !repeats;
    } else if (kind == release) {
        m_released = told.key;
        m_releasedAt = told.time;
    }
    return false;
}

bool KeyRepeats::eventFilter(QObject *object, QEvent *event)
{
    // Qt has chosen the shortcut by the event as it came, so one that must not repeat is stopped here.
    if (event->type() == QEvent::Shortcut)
        return m_repeating && object->property("autoRepeat") == false;
    // A press comes as the question whether a shortcut may have it and, unless one had it, again as itself. While a screen reader
    // runs, Qt keeps that until the reader has had a look at it, and then sends a copy, which isn't spontaneous.
    const bool asked = event->type() == QEvent::ShortcutOverride, released = event->type() == QEvent::KeyRelease;
    if (!object->isWindowType() || !event->spontaneous() || !(asked || released || event->type() == QEvent::KeyPress))
        return false;
    const auto &key = *static_cast<QKeyEvent *>(event);
    const quint8 number = quint8(key.nativeScanCode());
    if (released) {
        m_down[number] = false;
        m_lastUp = number;
        m_lastUpAt = quint32(key.timestamp());
        return false;
    }
    if (asked)
        qApp->installEventFilter(this); // before what keeps the keys for the reader, and may have come since the last one
    // A Wayland compositor that runs within X11 hands on the repeats from there as they are.
    const bool again = key.timestamp() != 0 && number == m_lastUp && quint32(key.timestamp()) == m_lastUpAt;
    m_repeating = key.isAutoRepeat() || again || (m_repeated[number] && !m_down[number]);
    if (!m_repeating || key.isAutoRepeat())
        return false;
    Repeat marked(key);
    qApp->notify(object, &marked); // as spontaneous as the key itself
    event->setAccepted(marked.isAccepted());
    return true;
}
