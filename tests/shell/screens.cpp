#include "support/shots/screens.h"

#include "preview/player_picture.h"
#include "shell/media_item.h"
#include "support/shots/items.h"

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
    WindowDriver(*window).item(QStringLiteral("0:01"));
    WindowDriver(*window).click(QStringLiteral("Position"));
    return window;
}

QQuickWindow *fullScreen(Session &session)
{
    const WindowDriver hand(*clip(session));
    const QQuickItem &surface = hand.item(QStringLiteral("Clip"));
    hand.click(QStringLiteral("Enter Full Screen"));
    return surface.window();
}

QQuickWindow *sound(Session &session)
{
    QQuickWindow *window = fullSize<SampleItem::sound>(session);
    WindowDriver(*window).item(QStringLiteral("0:06"));
    WindowDriver(*window).vanishes(QStringLiteral("Working"));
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
        QStringLiteral("Slow waves on a pebble beach at dusk, a few gulls far away, and now and then the bell of a buoy. ")
            .repeated(6);
    session.services().store.requireLibrary().edit([&](Edit &edit) { edit.insert(made); });
    WindowDriver(*window).click(QStringLiteral("Position"));
    WindowDriver(*window).click(QStringLiteral("Play"));
    return window;
}

template<SampleItem item>
QQuickWindow *damaged(Session &session)
{
    QQuickWindow *window = fullSize<item>(session);
    QFile::resize(session.root().asset()->item().url.toLocalFile(), 20);
    WindowDriver(*window).item(QStringLiteral("This file could not be read."));
    return window;
}

QQuickWindow *smallPlayers(Session &session)
{
    library(session);
    const auto url = [&](SampleItem item) { return MediaItem::of(session.services().shell, addItem(session, item)).url; };
    QQuickWindow *window = session.open(QUrl(QStringLiteral("qrc:/Pelora/Shots/SmallPlayers.qml")),
        {{QStringLiteral("clip"), url(SampleItem::clip)}, {QStringLiteral("sound"), url(SampleItem::sound)}});
    window->show();
    for (const PlayerPicture *picture : window->findChildren<PlayerPicture *>()) {
        if (!QTest::qWaitFor([&] { return picture->isDrawn(); }, 30'000))
            qWarning("A player shows no picture.");
    }
    WindowDriver(*window).vanishes(QStringLiteral("Working"));
    return window;
}

QQuickWindow *longAlert(Session &session)
{
    QStringList lines;
    for (int i = 1; i <= 70; ++i)
        lines.append(QStringLiteral("Scan %1, 5640x3172.png: This image could not be read.").arg(i));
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
