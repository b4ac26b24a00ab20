#include "ui/key_repeats.h"

#include <QGuiApplication>
#include <QKeyEvent>

KeyRepeats::KeyRepeats()
{
    qApp->installEventFilter(this);
}

bool KeyRepeats::eventFilter(QObject *object, QEvent *event)
{
    // Qt has chosen the shortcut by the event as it came, so one that must not repeat is stopped here.
    if (event->type() == QEvent::Shortcut)
        return m_repeating && object->property("autoRepeat") == false;
    const bool pressed = event->type() == QEvent::KeyPress || event->type() == QEvent::ShortcutOverride;
    if (!object->isWindowType() || (!pressed && event->type() != QEvent::KeyRelease))
        return false;

    const auto &key = *static_cast<QKeyEvent *>(event);
    if (!pressed) {
        m_released = key.nativeScanCode();
        m_releasedAt = key.timestamp();
        return false;
    }
    const bool unmarked =
        !key.isAutoRepeat() && key.timestamp() != 0 && key.timestamp() == m_releasedAt && key.nativeScanCode() == m_released;
    m_repeating = unmarked || key.isAutoRepeat();
    if (!unmarked)
        return false;
    QKeyEvent marked(key.type(), key.key(), key.modifiers(), key.nativeScanCode(), key.nativeVirtualKey(), key.nativeModifiers(),
        key.text(), true, quint16(key.count()), static_cast<const QInputDevice *>(key.device()));
    marked.setTimestamp(key.timestamp());
    marked.setAccepted(key.isAccepted());
    QCoreApplication::sendEvent(object, &marked);
    event->setAccepted(marked.isAccepted());
    return true;
}
