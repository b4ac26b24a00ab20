/*
 * Times the splash: ready() and the limit set at construction both lead to finish(), and its first
 * call alone has an effect.
 */
#include "app/splash_window.h"

#include <QQuickWindow>
#include <QTimer>

#include <chrono>

using namespace std::chrono_literals;

SplashWindow::SplashWindow(QQuickWindow &panel)
    : m_panel(panel)
{
    m_panel.show();
    m_shown.start();
    QTimer::singleShot(12s, this, &SplashWindow::finish);
}

void SplashWindow::ready()
{
    // After 500 ms on screen 1500 ms are left; after 2000 ms or more, none.
    const auto left = std::max(0ms, 2000ms - std::chrono::milliseconds(m_shown.elapsed()));
    QTimer::singleShot(left, Qt::PreciseTimer, this, &SplashWindow::finish);
}

void SplashWindow::finish()
{
    if (!std::exchange(m_covers, false))
        return;
    Q_EMIT leaving();
    m_panel.setProperty("leaving", true);
    // With the panel as context, the timer doesn't depend on this object and lapses if the panel
    // is destroyed first.
    QTimer::singleShot(350ms, &m_panel, [panel = &m_panel] {
        panel->close();
        panel->deleteLater();
    });
}
