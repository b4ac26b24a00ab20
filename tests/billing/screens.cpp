#include "support/shots/screens.h"

#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QCoreApplication>

namespace {

Outside signedIn()
{
    struct Server : QObject {
        using QObject::QObject;
        StandInGateway gateway;
    };
    Outside outside = standIns({}, (new Server(QCoreApplication::instance()))->gateway.address());
    outside.demo = true;
    return outside;
}

QQuickWindow *balance(Session &session)
{
    waited(session.root().payment()->account().refresh());
    return library(session);
}

QQuickWindow *ownKey(Session &session)
{
    WindowDriver(*balance(session)).click(QStringLiteral("Settings"));
    return windowTitled("Settings");
}

QQuickWindow *replacedKey(Session &session)
{
    const WindowDriver hand(*ownKey(session));
    hand.click(QStringLiteral("Enter a replacement fal.ai key"));
    hand.type(QStringLiteral("another"));
    hand.click(QStringLiteral("Save Key"));
    return windowTitled("Settings");
}

QQuickWindow *usageSwitch(Session &session)
{
    const WindowDriver hand(*ownKey(session));
    hand.click(QStringLiteral("Workspace"));
    QQuickItem *pane = &hand.item(QStringLiteral("Share anonymous usage statistics"));
    while (!pane->inherits("QQuickFlickable"))
        pane = pane->parentItem();
    pane->setProperty("contentY", pane->property("contentHeight").toReal() - pane->height());
    return windowTitled("Settings");
}

const Screens screens("billing",
    {
        {"demo", balance, signedIn},
        {"own-key", replacedKey, signedIn},
        {"own-key-only", ownKey},
        {"usage-switch", usageSwitch, signedIn},
    });

} // namespace
