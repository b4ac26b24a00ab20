#pragma once

#include "ui/theme.h"

#include <QQmlApplicationEngine>

class QQuickWindow;

// Everything that lives as long as the application, in the order in which one needs the other.
class Session {
public:
    Session();

    PeloraTheme &theme() { return m_theme; }
    QQuickWindow *window() const { return m_window; }
    // Brings the window to the front.
    void showWindow();

private:
    PeloraTheme m_theme;
    QQmlApplicationEngine m_engine;
    QQuickWindow *m_window;
};
