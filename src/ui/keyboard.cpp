#include "ui/keyboard.h"

#include <QGuiApplication>
#include <QJSEngine>
#include <QKeyEvent>

Keyboard::Keyboard(QObject *parent)
    : QObject(parent)
{
    qApp->installEventFilter(this);
}

QWindow *Keyboard::window() const
{
    QWindow *window = QGuiApplication::focusWindow();
    QJSEngine::setObjectOwnership(window, QJSEngine::CppOwnership); // or QML would delete what a function returns
    return window;
}

bool Keyboard::eventFilter(QObject *, QEvent *event)
{
    // A press that a shortcut answers comes only as the question whether somebody else wants it.
    if (event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress
        || event->type() == QEvent::MouseButtonPress)
        m_pressedLast = event->type() != QEvent::MouseButtonPress;
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event)->key() : 0;
    const bool tab = key == Qt::Key_Tab || key == Qt::Key_Backtab;
    if ((tab || event->type() == QEvent::MouseButtonPress) && std::exchange(m_tabbed, tab) != tab)
        Q_EMIT tabbedChanged();
    return false;
}
