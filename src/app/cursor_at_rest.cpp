/*
 * Any input event reaching a window restores the desktop's blink rate and restarts a ten-second
 * timer, which stops the blinking when it runs out.
 */
#include "app/cursor_at_rest.h"

#include <QGuiApplication>
#include <QStyleHints>

CursorAtRest::CursorAtRest()
{
    m_rest.setSingleShot(true);
    m_rest.callOnTimeout([] { QGuiApplication::styleHints()->setCursorFlashTime(0); });
    blink();
    qGuiApp->installEventFilter(this);
}

void CursorAtRest::blink()
{
    constexpr int asTheDesktopHasIt = -1;
    QGuiApplication::styleHints()->setCursorFlashTime(asTheDesktopHasIt);
    m_rest.start(std::chrono::seconds(10));
}

bool CursorAtRest::eventFilter(QObject *watched, QEvent *event)
{
    if (watched->isWindowType() && event->isInputEvent())
        blink();
    // Only listens, so the event goes on.
    return false;
}
