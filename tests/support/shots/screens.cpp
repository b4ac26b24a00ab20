#include "support/shots/screens.h"

#include "support/sample_library.h"
#include "support/waited.h"
#include "support/window_driver.h"

#include <QDir>
#include <QTest>

#include <array>

namespace {

// Pages that are no part of the application
QQuickWindow *page(Session &session, const char *file)
{
    QQuickWindow *window = session.open(QUrl(QStringLiteral("qrc:/Pelora/Shots/%1").arg(QLatin1String(file))));
    window->show();
    window->requestActivate();
    return window;
}

QQuickWindow *controls(Session &session)
{
    return page(session, "Controls.qml");
}

// The page of controls after a click on one of its buttons.
template<const char *button>
QQuickWindow *opened(Session &session)
{
    QQuickWindow *window = controls(session);
    WindowDriver(*window).click(QLatin1String(button));
    return window;
}

QQuickWindow *tip(Session &session)
{
    QQuickWindow *window = controls(session);
    WindowDriver(*window).hover(QStringLiteral("Cut Out"));
    QTest::qWait(1000);
    return window;
}

// The library window with a library as it looks after a while.
QQuickWindow *library(Session &session)
{
    static const QString workspace = [] {
        const QString folder = QDir::home().filePath(QStringLiteral("Pelora"));
        makeSampleLibrary(folder);
        return folder;
    }();
    qputenv("PELORA_WORKSPACE", workspace.toUtf8()); // or it would warn of the temporary folder
    waited(session.services().workspaces.restoreLastWorkspace());
    qunsetenv("PELORA_WORKSPACE");
    session.root().library()->changeLocation(QStringLiteral("all"));
    return session.window();
}

QQuickWindow *newLibrary(Session &session)
{
    WindowDriver(*session.window()).click(QStringLiteral("Start in Pictures › Pelora"));
    WindowDriver(*session.window()).item(QStringLiteral("Inbox"));
    return session.window();
}

// The library window with one of its menus open.
template<const char *title>
QQuickWindow *menu(Session &session)
{
    WindowDriver(*session.window()).click(QLatin1String(title));
    return session.window();
}

QQuickWindow *windowTitled(const char *title)
{
    for (QWindow *window : QGuiApplication::topLevelWindows()) {
        if (window->isVisible() && window->title() == QLatin1String(title))
            return qobject_cast<QQuickWindow *>(window);
    }
    return nullptr;
}

QQuickWindow *splash(Session &session)
{
    session.start();
    return windowTitled("Pelora Studio is starting");
}

QQuickWindow *settings(Session &session)
{
    WindowDriver(*library(session)).click(QStringLiteral("Settings"));
    return windowTitled("Settings");
}

constexpr char editMenu[] = "Edit";
constexpr char workspaceMenu[] = "Workspace";
constexpr char sort[] = "Sort";
constexpr char ratio[] = "16:9";
constexpr char sheet[] = "Sheet";
constexpr char alert[] = "Alert";

constexpr auto shots = std::to_array<ScreenShot>({
    {"splash", splash},
    {"welcome", [](Session &session) { return session.window(); }},
    {"library", library},
    {"library-new", newLibrary},
    {"menu-edit", menu<editMenu>},
    {"menu-workspace", menu<workspaceMenu>},
    {"settings", settings},
    {"controls", controls},
    {"controls-menu", opened<sort>},
    {"controls-chip", opened<ratio>},
    {"controls-sheet", opened<sheet>},
    {"controls-alert", opened<alert>},
    {"controls-tip", tip},
    {"working", [](Session &session) { return page(session, "Overlays.qml"); }},
});

} // namespace

std::span<const ScreenShot> screenShots()
{
    return shots;
}
