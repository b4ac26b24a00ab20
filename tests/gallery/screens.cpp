/*
 * Puts the gallery and its menus and dialogs into the states that are to be pictured. Each
 * function fills a session with a sample library, brings up one state through the services, the
 * dialogs or simulated input, and returns the window. The table at the end gives each state its
 * name.
 */
#include "support/shots/screens.h"

#include "support/shots/items.h"

#include <QTest>

namespace {

// The gallery of a library as it looks after a while, with tiles of at least this size: some selected, one under the pointer.
template<int tileSize>
QQuickWindow *gallery(Session &session)
{
    library(session);
    session.root().gallery()->grid()->setTileSize(tileSize);
    QQuickWindow *window = session.window();
    // The clicks below go to fixed points, so the layout has to be at rest first.
    WindowDriver(*window).settles();
    // The plain click at x 300 selects one tile, and the Shift click at x 600 extends the
    // selection from there.
    for (const Qt::KeyboardModifiers keys : {Qt::NoModifier, Qt::ShiftModifier})
        QTest::mouseClick(window, Qt::LeftButton, keys, {keys ? 600 : 300, 400});
    QTest::mouseMove(window, {520, 230});
    return window;
}

QQuickWindow *itemMenu(Session &session)
{
    QQuickWindow *window = library(session);
    WindowDriver(*window).settles();
    const QPoint tile(560, 240);
    // A click sent by QTest does not move the real pointer, so code that asks QCursor would
    // otherwise see another place.
    QCursor::setPos(window->mapToGlobal(tile));
    QTest::mouseClick(window, Qt::RightButton, {}, tile);
    WindowDriver(*window).click(u"Rating"_s);
    return window;
}

QQuickWindow *emptyTrash(Session &session)
{
    WindowDriver(*newLibrary(session)).click(u"Trash"_s);
    return session.window();
}

QQuickWindow *filters(Session &session)
{
    library(session);
    // Starts from the current filter, so the location stays as the library left it.
    GalleryFilter filter = session.services().state.filter();
    filter.search = u"a fox asleep in a greenhouse at the end of a very long summer day"_s;
    filter.type = u"visual"_s;
    filter.status = u"approved"_s;
    filter.minimumRating = 3;
    filter.sort = GallerySort::rating;
    session.services().state.setFilter(filter);
    // The button is found by its text, which includes a count, so this has to change along with
    // the filters set above.
    WindowDriver(*session.window()).click(u"Filters 4"_s);
    return session.window();
}

template<SampleItem item>
QQuickWindow *quickLook(Session &session)
{
    library(session);
    session.root().gallery()->dialogs()->showPreview(addItem(session, item));
    // A sound is shown in full only once its time is there and the working notice is gone; a
    // picture taken earlier could catch it half loaded.
    if (item == SampleItem::sound) {
        WindowDriver(*session.window()).item(u"0:06"_s);
        WindowDriver(*session.window()).vanishes(u"Working"_s);
    }
    return session.window();
}

QQuickWindow *askRename(Session &session)
{
    library(session);
    session.root().gallery()->dialogs()->askRename(addItem(session, SampleItem::landscape));
    return session.window();
}

QQuickWindow *trash(Session &session)
{
    library(session);
    // askTrash takes no ids, so the item has to be selected first.
    session.services().state.select({addItem(session, SampleItem::landscape)}, std::nullopt);
    session.root().gallery()->dialogs()->askTrash();
    return session.window();
}

QQuickWindow *restore(Session &session)
{
    library(session);
    const QUuid id = addItem(session, SampleItem::landscape);
    // The reference that lists the item has to be stored before the question is asked, so that the
    // item is already in use by then.
    session.services().store.requireLibrary().edit([&](Edit &edit) {
        SavedReference reference;
        reference.id = QUuid::createUuid();
        reference.assetIDs = {id};
        edit.insert(reference);
    });
    session.services().curation.askRestore({id});
    return session.window();
}

const Screens screens("gallery",
    {
        {"gallery", gallery<210>},
        {"gallery-small", gallery<130>},
        {"gallery-large", gallery<310>},
        {"item-menu", itemMenu},
        {"trash-empty", emptyTrash},
        {"filters", filters},
        {"sort", afterClick(library, "Sort, Newest First")},
        {"quick-look", quickLook<SampleItem::portrait>},
        {"quick-look-clip", quickLook<SampleItem::clip>},
        {"quick-look-sound", quickLook<SampleItem::sound>},
        {"rename", askRename},
        {"move-to-trash", trash},
        {"restore", restore},
    });

} // namespace
