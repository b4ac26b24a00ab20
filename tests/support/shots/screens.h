#pragma once

#include "app/session.h"
#include "support/window_driver.h"

#include <QQuickWindow>

// One screen of which pictures are taken. `open` gets the running application with its window on screen, brings it where the
// screen can be seen, and returns the window to look at. WindowDriver clicks and types.
struct ScreenShot {
    const char *name;
    std::function<QQuickWindow *(Session &session)> open;
    std::function<Outside()> outside = [] { return Outside(); };
};

// The screens of one folder. Its tests/<folder>/screens.cpp makes them known with one constant of this type.
struct Screens {
    Screens(const char *folder, std::initializer_list<ScreenShot> shots);
    static const QMap<QString, QList<ScreenShot>> &byFolder();
};

// Makes the library that all screens show. It must be there before the first of them is opened, and is made anew for each run,
// since its dates count back from now.
void makeLibrary();

// Ways to a screen that several folders take:
void openWorkspace(Session &session, const QString &folder);
QQuickWindow *library(Session &session);    // the library window with a copy of that library, for this screen only
QQuickWindow *newLibrary(Session &session); // the library window with an empty library
QQuickWindow *windowTitled(const char *title);
QQuickWindow *page(Session &session, const char *file); // a QML file of this folder, which is no part of the application
// The screen that `open` leads to, after a click on something in it.
std::function<QQuickWindow *(Session &)> afterClick(
    QQuickWindow *(*open)(Session &), const char *name, Qt::MouseButton button = Qt::LeftButton);
