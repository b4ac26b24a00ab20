#include "ui/key_repeats.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QQuickWindow>

KeyRepeats::KeyRepeats()
{
    qApp->installEventFilter(this);
}

// Whether a button would take a held key, or the end of a key that went down elsewhere, for another click.
bool KeyRepeats::clicksAgain(QObject *window, const QKeyEvent &key)
{
    if (key.key() != Qt::Key_Space && key.key() != Qt::Key_Return && key.key() != Qt::Key_Enter)
        return false;
    const auto *view = qobject_cast<QQuickWindow *>(window);
    QQuickItem *focused = view ? view->activeFocusItem() : nullptr;
    const bool atButton = focused && focused->inherits("QQuickAbstractButton");
    if (key.type() == QEvent::KeyRelease)
        return std::exchange(m_pressed, nullptr) != focused && atButton;
    if (key.type() == QEvent::KeyPress && !key.isAutoRepeat())
        m_pressed = focused;
    return key.type() == QEvent::KeyPress && key.isAutoRepeat() && atButton;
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
        return clicksAgain(object, key);
    }
    const bool unmarked =
        !key.isAutoRepeat() && key.timestamp() != 0 && key.timestamp() == m_releasedAt && key.nativeScanCode() == m_released;
    m_repeating = unmarked || key.isAutoRepeat();
    if (!unmarked)
        return clicksAgain(object, key);
    QKeyEvent marked(key.type(), key.key(), key.modifiers(), key.nativeScanCode(), key.nativeVirtualKey(), key.nativeModifiers(),
        key.text(), true, quint16(key.count()), static_cast<const QInputDevice *>(key.device()));
    marked.setTimestamp(key.timestamp());
    marked.setAccepted(key.isAccepted());
    QCoreApplication::sendEvent(object, &marked);
    event->setAccepted(marked.isAccepted());
    return true;
}
