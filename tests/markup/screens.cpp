/*
 * Puts a window into the states that marking areas of a picture passes through, and lists each
 * state by name under "markup". Every builder fills the session it is given and returns that
 * session's window. Some begin marking on an item, others put the item into the prompt bar as a
 * reference. Those that need an open menu, a sheet or an unfinished drag go on from there by
 * driving the window.
 */
#include "support/shots/screens.h"

#include "support/shots/items.h"

namespace {

// Shares of the picture, not pixels. The three differ on purpose: a short note, a long one, and a
// tiny box without any. All screens with marks draw on this list, so a change here shows in each
// of them.
const QList<MarkupBox> boxes{{0.08, 0.12, 0.2, 0.3, u"A lighthouse with a red roof"_s},
    {0.45, 0.35, 0.3, 0.25,
        u"Make the water calm, with the hills reflected in it, and take the boats out that lie at the far shore"_s},
    {0.8, 0.7, 0.04, 0.05, {}}};

QQuickWindow *marking(Session &session, const QList<MarkupBox> &marks, SampleItem item = SampleItem::landscape)
{
    library(session);
    const QUuid id = addItem(session, item);
    session.root().marking()->begin(id);
    session.root().marking()->setBoxes(id, marks);
    return session.window();
}

// Three boxes twice make six, the most that MarkedBoxes keeps.
QQuickWindow *many(Session &session)
{
    return marking(session, boxes + boxes, SampleItem::portrait);
}

QQuickWindow *drawing(Session &session)
{
    QQuickWindow *window = marking(session, {});
    const QQuickItem &canvas = WindowDriver(*window).item(u"Drag to mark an area to change"_s);
    // There is no drop after this drag, so the box stays the one being drawn and isn't yet among
    // the marks.
    session.root().marking()->areas()->drag({200, 150}, {460, 300}, canvas.boundingRect());
    return window;
}

// Unlike marking(), this opens the asset and sets its boxes without beginning to mark.
QQuickWindow *marked(Session &session)
{
    library(session);
    const QUuid id = addItem(session, SampleItem::landscape);
    session.services().state.openAsset(id, {id});
    session.root().marking()->setBoxes(id, boxes);
    return session.window();
}

// The prompt bar with a marked image.
QQuickWindow *reference(Session &session, const QList<MarkupBox> &marks, SampleItem item = SampleItem::landscape)
{
    library(session);
    const QUuid id = addItem(session, item);
    ComposerState &state = session.root().composer()->state();
    state.reset();
    state.edit([&](GenerationRequest &request) { request.referenceIDs = {id}; });
    state.renameReference(id, u"Harbour"_s, u"Edit source"_s);
    state.setMarkup(marks, id);
    return session.window();
}

QQuickWindow *chipMenu(Session &session)
{
    QQuickWindow *window = reference(session, boxes);
    // The label is made of the reference's place and the name that reference() gives it, so the
    // two must change together.
    WindowDriver(*window).click(u"More for 1 · @Harbour"_s);
    return window;
}

QQuickWindow *sheet(Session &session, const QList<MarkupBox> &marks, SampleItem item = SampleItem::landscape)
{
    const WindowDriver hand(*reference(session, marks, item));
    hand.click(u"More for 1 · @Harbour"_s);
    // The menu words this entry by whether the reference has marks already, and a click needs the
    // exact text.
    hand.click(marks.isEmpty() ? u"Mark Up Changes…"_s : u"Edit Marks…"_s);
    return session.window();
}

const Screens screens("markup",
    {
        {"marking", [](Session &session) { return marking(session, boxes); }},
        {"marking-begins", [](Session &session) { return marking(session, {}); }},
        {"marking-many", many},
        {"marking-drawing", drawing},
        {"marking-done", marked},
        {"marks-menu", chipMenu},
        {"marks-sheet", [](Session &session) { return sheet(session, boxes); }},
        {"marks-sheet-empty", [](Session &session) { return sheet(session, {}, SampleItem::portrait); }},
        {"marks-sheet-unreadable", [](Session &session) { return sheet(session, {}, SampleItem::missing); }},
    });

} // namespace
