#pragma once

#include "app/window_place.h"
#include "base/settings.h"
#include "store/thumbnail_upkeep.h"
#include "store/workspaces.h"
#include "ui/theme.h"

#include <QQmlApplicationEngine>

class QQuickWindow;

// Everything that lives as long as the application, in the order in which one needs the other.
class Session {
public:
    explicit Session(const QString &settingsFolder);

    PeloraTheme &theme() { return m_theme; }
    QQuickWindow *window() const { return m_window; }
    QQuickWindow *open(const QUrl &file); // a window of its own
    // Brings the window to the front.
    void showWindow();

private:
    Settings m_settings;
    LibraryStore m_store;
    ThumbnailUpkeep m_thumbnails;
    Workspaces m_workspaces;
    PeloraTheme m_theme;
    QQmlApplicationEngine m_engine;
    QQuickWindow *m_window;
    WindowPlace m_place;
};
