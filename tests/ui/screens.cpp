#include "support/shots/screens.h"

namespace {

QQuickWindow *controls(Session &session)
{
    return page(session, "Controls.qml");
}

QQuickWindow *tip(Session &session)
{
    QQuickWindow *window = controls(session);
    WindowDriver(*window).hover(u"Cut Out"_s);
    WindowDriver(*window).item(u"Type what to keep first"_s);
    return window;
}

const Screens screens("ui",
    {
        {"controls", controls},
        {"controls-menu", afterClick(controls, "Sort")},
        {"controls-chip", afterClick(controls, "16:9")},
        {"controls-sheet", afterClick(controls, "Sheet")},
        {"controls-alert", afterClick(controls, "Alert")},
        {"controls-tip", tip},
    });

} // namespace
