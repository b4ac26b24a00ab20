#include "support/shots/screens.h"

#include "support/window_driver.h"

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

constexpr char sort[] = "Sort";
constexpr char ratio[] = "16:9";
constexpr char sheet[] = "Sheet";
constexpr char alert[] = "Alert";

constexpr auto shots = std::to_array<ScreenShot>({
    {"window", [](Session &session) { return session.window(); }},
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
