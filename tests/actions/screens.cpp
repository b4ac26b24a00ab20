/*
 * Lists the "actions" screens, each a name with a function that brings a window to the wanted
 * state and, for nearly all, one that sets up the servers it talks to. Most openers go through
 * panel(), which inspects a live picture, clicks a button of the inspector and looks for a text
 * that shows the panel is there. Others build on an earlier opener and add a click or some typing.
 * The servers come from lasting(), because they are needed long after the function that made them
 * has returned.
 */
#include "support/shots/screens.h"

#include "providers/fal_catalog.h"
#include "support/queue_provider.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"
#include "support/waited.h"

#include <QGuiApplication>
#include <QTcpServer>

namespace {

// Gives the first live asset of the type in the order of the table's rows, so a screen depends on
// what the sample library holds. The result refers to the store's own row and isn't a copy.
const Asset &item(Session &session, MediaType type)
{
    for (const Asset *asset : session.services().store.tables().assets.rows()) {
        if (isLive(asset, type))
            return *asset;
    }
    throw PeloraError(u"The sample library has no such item."_s);
}

const Asset &picture(Session &session)
{
    return item(session, MediaType::image);
}

QQuickWindow *shotSet(Session &session)
{
    QQuickWindow *window = library(session);
    // Added before the window is used, under the id and name of FalCatalog's camera tool. This is
    // the one screen listed without an outside of its own, so the model's image input and camera
    // flag are spelled out here.
    session.services().catalog.add({.id = FalCatalog::cameraTool().id,
        .name = FalCatalog::cameraTool().name,
        .category = u"image-to-image"_s,
        .imageInput = {FalModel::ImageInput::Kind::list, u"image_urls"_s, true},
        .camera = true});
    session.services().state.inspect(picture(session));
    const WindowDriver hand(*window);
    hand.click(u"Shot Set…"_s);
    hand.item(u"Generate Shots"_s);
    return window;
}

// The panel that this button of the inspector opens, once it shows a text.
QQuickWindow *panel(Session &session, const QString &button, const QString &text)
{
    QQuickWindow *window = library(session);
    session.services().state.inspect(picture(session));
    const WindowDriver hand(*window);
    hand.click(button);
    hand.item(text);
    return window;
}

// Each call makes a new server, so prices set on one gateway don't reach another screen's. The
// application object must exist by then, as its end is what deletes the server.
template<class Server>
Server &lasting()
{
    auto *server = new Server;
    QObject::connect(qApp, &QObject::destroyed, [server] { delete server; });
    return *server;
}

Outside ownKey()
{
    return standIns(lasting<QueueProvider>().hosts(), {});
}

Outside credits()
{
    StandInGateway &gateway = lasting<StandInGateway>();
    // The null price is for upscaleUnpaid(), which looks for the text saying that credits cannot
    // pay. The 1200 appears as "1,200 credits" in upscaleTooDear().
    gateway.setPrice(u"fal-ai/clarity-upscaler"_s, QJsonValue());
    gateway.setPrice(u"fal-ai/topaz/upscale/image"_s, QJsonObject{{"credits", 1200}});
    return standIns(lasting<QueueProvider>().hosts(), gateway.address());
}

// A provider whose descriptions don't come, or can't be asked for.
Outside withoutDescriptions(bool isThere)
{
    ProviderHosts hosts = lasting<QueueProvider>().hosts();
    QTcpServer &silent = lasting<QTcpServer>();
    silent.listen(QHostAddress::LocalHost);
    // While the server listens, a request connects but gets no answer, so the panel goes on
    // reading. Once it is closed, the connection is refused and the reading fails. The port has to
    // be read before close(), after which serverPort() gives 0.
    hosts.web = QUrl(u"http://127.0.0.1:%1"_s.arg(silent.serverPort()));
    if (!isThere)
        silent.close();
    return standIns(hosts, {});
}

QQuickWindow *upscale(Session &session)
{
    return panel(session, u"Upscale…"_s, u"2×"_s);
}

QQuickWindow *upscaleWithCredits(Session &session, const QString &tool, const QString &text)
{
    Payment &payment = *session.root().payment();
    // The account is read and credits are picked before the panel opens, so it starts out with
    // that way of paying. The text is looked for only after the click on the tool, since it
    // belongs to that tool.
    waited(payment.account().refresh());
    payment.billing().setPicked(Billing::credits);
    QQuickWindow *window = upscale(session);
    WindowDriver(*window).click(tool);
    WindowDriver(*window).item(text);
    return window;
}

QQuickWindow *upscaleTooDear(Session &session)
{
    return upscaleWithCredits(session, u"Topaz"_s, u"Paid with Pelora Credits · 1,200 credits"_s);
}

QQuickWindow *upscaleUnpaid(Session &session)
{
    return upscaleWithCredits(session, u"Clarity Upscaler"_s,
        u"Credits cannot pay for this model yet. Switch Pay With to your fal.ai key in the composer."_s);
}

QQuickWindow *upscaleReading(Session &session)
{
    return panel(session, u"Upscale…"_s, u"Reading this tool's settings…"_s);
}

QQuickWindow *upscaleUnread(Session &session)
{
    return panel(session, u"Upscale…"_s, u"This tool chooses the size itself"_s);
}

QQuickWindow *cutOut(Session &session)
{
    return panel(session, u"Cut Out…"_s, u"BiRefNet v2"_s);
}

QQuickWindow *cutOutAsked(Session &session)
{
    QQuickWindow *window = cutOut(session);
    WindowDriver(*window).click(u"SAM 3"_s);
    return window;
}

QQuickWindow *cutOutDescribed(Session &session)
{
    // The text is typed only once SAM 3 is picked. cutOutUnheard() goes one step further and
    // changes to another tool with the text already entered.
    QQuickWindow *window = cutOutAsked(session);
    WindowDriver(*window).type(u"the sun above the hills"_s);
    return window;
}

QQuickWindow *cutOutUnheard(Session &session)
{
    QQuickWindow *window = cutOutDescribed(session);
    WindowDriver(*window).click(u"Bria RMBG 2.0"_s);
    return window;
}

QQuickWindow *edit(Session &session)
{
    return panel(session, u"Edit…"_s, u"Edit Image"_s);
}

QQuickWindow *editMarked(Session &session)
{
    QQuickWindow *window = edit(session);
    // The id is there because edit() has inspected the picture. One box has a note and the other
    // has none, so the screen shows both.
    const QUuid id = *session.services().state.inspectedID();
    session.root().marking()->setBoxes(id, {{0.1, 0.2, 0.3, 0.4, u"a boat"_s}, {0.55, 0.1, 0.4, 0.25, {}}});
    return window;
}

QQuickWindow *animate(Session &session)
{
    return panel(session, u"Animate…"_s, u"Shape"_s);
}

// The model makes no clip of the image's shape.
QQuickWindow *animateReframed(Session &session)
{
    QQuickWindow *window = library(session);
    const Asset &asset = picture(session);
    // 1000 by 800 is 5:4. The size is changed before the picture is inspected and the button
    // clicked, so the panel opens with that shape.
    session.services().store.requireLibrary().edit([&](Edit &edit) {
        edit.set(&asset, &Asset::width, qint64(1000));
        edit.set(&asset, &Asset::height, qint64(800));
    });
    session.services().state.inspect(asset);
    WindowDriver(*window).click(u"Animate…"_s);
    WindowDriver(*window).item(u"Shape"_s);
    return window;
}

QQuickWindow *variation(Session &session)
{
    return panel(session, u"Variation…"_s, u"Images"_s);
}

QQuickWindow *continueClip(Session &session)
{
    QQuickWindow *window = library(session);
    // This needs a video, so it can't go through panel(), which takes a picture.
    session.services().state.inspect(item(session, MediaType::video));
    WindowDriver(*window).click(u"Continue…"_s);
    return window;
}

const Screens screens("actions",
    {
        {"edit", edit, ownKey},
        {"edit-marked", editMarked, ownKey},
        {"animate", animate, ownKey},
        {"animate-reframed", animateReframed, ownKey},
        {"variation", variation, ownKey},
        {"continue", continueClip, ownKey},
        {"shot-set", shotSet},
        {"upscale", upscale, ownKey},
        {"upscale-too-dear", upscaleTooDear, credits},
        {"upscale-unpaid", upscaleUnpaid, credits},
        {"upscale-reading", upscaleReading, [] { return withoutDescriptions(true); }},
        {"upscale-unread", upscaleUnread, [] { return withoutDescriptions(false); }},
        {"cut-out", cutOut, ownKey},
        {"cut-out-asked", cutOutAsked, ownKey},
        {"cut-out-described", cutOutDescribed, ownKey},
        {"cut-out-unheard", cutOutUnheard, ownKey},
    });

} // namespace
