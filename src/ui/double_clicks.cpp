#include "ui/double_clicks.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QQuickWindow>
#include <QStyleHints>

#include <chrono>

DoubleClicks::DoubleClicks()
{
    qApp->installEventFilter(this);
}

// The popup or page to which an item belongs, or null.
static QQuickItem *panelAround(QQuickItem *item)
{
    while (item && !item->inherits("QQuickPopupItem") && !item->inherits("QQuickLoader"))
        item = item->parentItem();
    return item;
}

// By the clock of the keyboard, which has 32 bits. An input method may hand a key on without its time, as fcitx5 does.
static quint64 timeOf(const QKeyEvent &key)
{
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return key.timestamp() != 0 ? key.timestamp() : quint32(std::chrono::floor<std::chrono::milliseconds>(now).count());
}

static bool isButton(const QQuickItem *item)
{
    return item && item->inherits("QQuickAbstractButton");
}

// Whether a button would take a held key, or the end of a key that went down elsewhere, for another click.
bool DoubleClicks::clicksAgain(QQuickItem *focused, const QKeyEvent &key)
{
    if (key.type() == QEvent::KeyRelease)
        return std::exchange(m_pressed, nullptr) != focused && isButton(focused);
    if (key.type() == QEvent::KeyPress && !key.isAutoRepeat())
        m_pressed = focused;
    return key.type() == QEvent::KeyPress && key.isAutoRepeat() && isButton(focused);
}

bool DoubleClicks::pressesAstray(const QQuickWindow &window, const QKeyEvent &key)
{
    const bool isSpace = key.key() == Qt::Key_Space;
    const bool presses = isSpace || key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    QQuickItem *focused = window.activeFocusItem();
    if (presses && clicksAgain(focused, key))
        return true;
    if (key.type() == QEvent::KeyRelease)
        return presses && m_keyAstray;
    if (key.isAutoRepeat())
        return presses && (m_keyAstray || m_keyedTo != focused);
    // A press comes first as the question whether a shortcut may have it. As itself it may come late and without its time, when a
    // screen reader has had a look at it.
    const bool asked = key.type() == QEvent::ShortcutOverride;
    if (!presses) {
        if (asked)
            m_keyedAt.reset();
        return false;
    }
    if (asked) {
        const quint64 interval = quint64(QGuiApplication::styleHints()->mouseDoubleClickInterval());
        // Where no button has the keyboard, Space writes, plays or closes a preview: that is meant for what the first has opened,
        // and Return thereafter for what Space has shown.
        const bool isMeant = isSpace && !isButton(focused);
        const quint64 time = timeOf(key);
        m_keyedAgain = !isMeant && m_keyedAt && time - *m_keyedAt < interval;
        m_keyedAt = isMeant ? std::nullopt : std::optional(time);
    }
    if (!m_keyedAgain)
        m_keyedTo = focused;
    m_keyAstray = m_keyedTo != focused;
    return m_keyAstray;
}

bool DoubleClicks::eventFilter(QObject *object, QEvent *event)
{
    if (event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease) {
        const auto *window = qobject_cast<QQuickWindow *>(object);
        const bool astray = window && pressesAstray(*window, *static_cast<QKeyEvent *>(event));
        if (astray)
            event->accept(); // or a shortcut would get it
        return astray;
    }
    const bool pressed = event->type() == QEvent::MouseButtonPress, released = event->type() == QEvent::MouseButtonRelease;
    const auto *window =
        pressed || released || event->type() == QEvent::MouseButtonDblClick ? qobject_cast<QQuickWindow *>(object) : nullptr;
    if (!window)
        return false;
    if (pressed) {
        const auto &press = *static_cast<QMouseEvent *>(event);
        const QStyleHints &hints = *QGuiApplication::styleHints();
        const bool again = press.timestamp() - m_pressedAt < quint64(hints.mouseDoubleClickInterval())
            && (press.position() - m_place).manhattanLength() < hints.mouseDoubleClickDistance();
        m_astray = again && m_inPanel && !(m_panel && m_panel->isVisible());
        m_pressedAt = press.timestamp();
        m_place = press.position();
    } else if (released && !m_astray) {
        m_panel = panelAround(window->mouseGrabberItem());
        m_inPanel = m_panel;
    }
    return m_astray;
}
