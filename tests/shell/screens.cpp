#include "support/shots/screens.h"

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

const Screens screens("shell",
    {
        {"detail-landscape", fullSize<SampleItem::landscape>},
        {"detail-portrait", fullSize<SampleItem::portrait>},
        {"detail-see-through", fullSize<SampleItem::seeThrough>},
        {"detail-large", fullSize<SampleItem::large>},
        {"detail-enlarged", enlarged},
        {"detail-clip", fullSize<SampleItem::clip>},
        {"detail-sound", fullSize<SampleItem::sound>},
        {"detail-missing", fullSize<SampleItem::missing>},
    });

} // namespace
