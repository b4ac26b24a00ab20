#include "support/shots/screens.h"

#include "preview/player_picture.h"
#include "shell/media_item.h"
#include "support/shots/items.h"
#include "support/waited.h"

#include <QTest>

namespace {

// The library window with one item full size.
template<SampleItem item>
QQuickWindow *fullSize(Session &session)
{
    library(session);
    const QUuid before = addItem(session, SampleItem::landscape);
    const QUuid id = addItem(session, item);
    session.services().state.openAsset(id, {before, id, before});
    return session.window();
}

QQuickWindow *enlarged(Session &session)
{
    QQuickWindow *window = fullSize<SampleItem::large>(session);
    WindowDriver(*window).settles();
    QTest::mouseDClick(window, Qt::LeftButton, {}, {860, 520});
    return window;
}

QQuickWindow *clip(Session &session)
{
    QQuickWindow *window = fullSize<SampleItem::clip>(session);
    WindowDriver(*window).item(u"0:01"_s);
    WindowDriver(*window).click(u"Position"_s);
    return window;
}

QQuickWindow *fullScreen(Session &session)
{
    const WindowDriver hand(*clip(session));
    const QQuickItem &surface = hand.item(u"Clip"_s);
    hand.click(u"Enter Full Screen"_s);
    return surface.window();
}

QQuickWindow *sound(Session &session)
{
    QQuickWindow *window = fullSize<SampleItem::sound>(session);
    WindowDriver(*window).item(u"0:06"_s);
    WindowDriver(*window).vanishes(u"Working"_s);
    return window;
}

QQuickWindow *generatedSound(Session &session)
{
    QQuickWindow *window = sound(session);
    Generation made;
    made.id = QUuid::createUuid();
    made.assetID = session.services().state.mode().id;
    made.model = session.services().catalog.models().last().id;
    made.prompt =
        u"Slow waves on a pebble beach at dusk, a few gulls far away, and now and then the bell of a buoy. "_s.repeated(6);
    session.services().store.requireLibrary().edit([&](Edit &edit) { edit.insert(made); });
    WindowDriver(*window).click(u"Position"_s);
    WindowDriver(*window).click(u"Play"_s);
    return window;
}

template<SampleItem item>
QQuickWindow *damaged(Session &session)
{
    QQuickWindow *window = fullSize<item>(session);
    QFile::resize(session.root().asset()->item().url.toLocalFile(), 20);
    WindowDriver(*window).item(u"This file could not be read."_s);
    return window;
}

QQuickWindow *smallPlayers(Session &session)
{
    library(session);
    const auto url = [&](SampleItem item) { return MediaItem::of(session.services().shell, addItem(session, item)).url; };
    QQuickWindow *window = session.open(QUrl(u"qrc:/Pelora/Shots/SmallPlayers.qml"_s),
        {{u"clip"_s, url(SampleItem::clip)}, {u"sound"_s, url(SampleItem::sound)}});
    window->show();
    for (const PlayerPicture *picture : window->findChildren<PlayerPicture *>()) {
        if (!soon([&] { return picture->isDrawn(); }))
            qWarning("A player shows no picture.");
    }
    WindowDriver(*window).vanishes(u"Working"_s);
    return window;
}

QQuickWindow *longAlert(Session &session)
{
    QStringList lines;
    for (int i = 1; i <= 70; ++i)
        lines.append(u"Scan %1, 5640x3172.png: This image could not be read."_s.arg(i));
    session.services().alerts.tell(lines.join(u'\n'));
    return session.window();
}

const Screens screens("shell",
    {
        {"alert-long", longAlert},
        {"detail-landscape", fullSize<SampleItem::landscape>},
        {"detail-portrait", fullSize<SampleItem::portrait>},
        {"detail-see-through", fullSize<SampleItem::seeThrough>},
        {"detail-large", fullSize<SampleItem::large>},
        {"detail-enlarged", enlarged},
        {"detail-clip", clip},
        {"detail-clip-full-screen", fullScreen},
        {"detail-clip-damaged", damaged<SampleItem::clip>},
        {"detail-sound", sound},
        {"detail-sound-playing", generatedSound},
        {"detail-sound-damaged", damaged<SampleItem::sound>},
        {"small-players", smallPlayers},
        {"detail-missing", fullSize<SampleItem::missing>},
    });

} // namespace
