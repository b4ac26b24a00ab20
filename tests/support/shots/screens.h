#pragma once

#include "app/session.h"

#include <QQuickWindow>

#include <span>

// One screen of which pictures are taken. `open` gets the running application with its window on screen, brings it where the
// screen can be seen, and returns the window to look at. WindowDriver clicks and types.
struct ScreenShot {
    const char *name;
    QQuickWindow *(*open)(Session &session);
};

std::span<const ScreenShot> screenShots();
