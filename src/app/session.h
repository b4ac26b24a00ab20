#pragma once

#include "app/quit_guard.h"
#include "app/render_loop.h"
#include "app/root_view_model.h"
#include "app/splash_window.h"
#include "app/window_place.h"
#include "ui/theme.h"

#include <QQmlApplicationEngine>

class QQuickWindow;

// Everything that lives as long as the application, in the order in which one needs the other.
class Session {
public:
    explicit Session(const QString &settingsFolder, const Outside &outside = {});

    Services &services() { return m_services; }
    RootViewModel &root() { return m_root; }
    PeloraTheme &theme() { return m_theme; }
    QQuickWindow *window() const { return m_window; }
    QQuickWindow *open(const QUrl &file, const QVariantMap &properties = {}); // makes a window from any QML file
    QQuickWindow *openView(const QString &name);                              // makes one of the application's own windows
    // Shows the splash first, then the library window.
    void start();
    void openLink(const QString &link) { m_root.payment()->accountPane()->openLink(link); }
    // Each of these brings its window to the front, once the splash has left.
    void showWindow();
    void showSettings();
    bool mayQuit() { return m_quitGuard.mayQuit(); }

private:
    const RenderLoop m_renderLoop;
    Services m_services;
    PeloraTheme m_theme;
    RootViewModel m_root;
    QQmlApplicationEngine m_engine;
    QQuickWindow *m_window;
    QQuickWindow *m_settingsWindow = nullptr; // made when it is needed
    bool m_settingsAsked = false;             // while the splash covers them
    WindowPlace m_place;
    QuitGuard m_quitGuard;
    std::unique_ptr<SplashWindow> m_splash;
};
