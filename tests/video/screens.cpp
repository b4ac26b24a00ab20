/*
 * Builds ready-made states of the clip tools and registers them by name with the screens object at
 * the end. A builder fills a library, names the tool and its items through setClipTool, in some
 * cases drives the window with keys, clicks or typing, and hands back the session's window. The
 * items have to be in the library before the tool is set, because the tool is given their ids. The
 * sound-making builders share makeSound and differ in what they click or type afterwards.
 */
#include "support/shots/screens.h"

#include "support/shots/items.h"
#include "support/waited.h"

namespace {

// Some clips, of which the third continues the second.
template<int count>
QQuickWindow *join(Session &session)
{
    library(session);
    LibraryStore &store = session.services().store;
    QList<QUuid> ids;
    for (const Asset *asset : store.tables().assets.rows()) {
        if (asset->type() == MediaType::video && !asset->deletedAt && ids.size() < count)
            ids.append(asset->id);
    }
    // The links use ids[1] and ids[2], so the library must hold at least three undeleted videos
    // when count is above 2. The two relationships meet in one fresh frame id: second clip to
    // frame, frame to third clip.
    if (count > 2) {
        store.requireLibrary().edit([&](Edit &edit) {
            const QUuid frame = QUuid::createUuid();
            edit.insert(AssetRelationship(ids[1], frame, RelationshipType::frameOf));
            edit.insert(AssetRelationship(frame, ids[2], RelationshipType::imageToVideo));
        });
    }
    session.services().sheets.setClipTool(ClipTool{ClipTool::join, ids});
    return session.window();
}

QQuickWindow *trim(Session &session)
{
    library(session);
    session.services().sheets.setClipTool(ClipTool{ClipTool::trim, {addItem(session, SampleItem::clip)}});
    // The result isn't used; the lookup stands between opening the tool and the click on Start.
    WindowDriver(*session.window()).item(u"0:01.00"_s);
    WindowDriver(*session.window()).click(u"Start"_s);
    return session.window();
}

QQuickWindow *layUnder(Session &session)
{
    library(session);
    const QUuid clip = addItem(session, SampleItem::clip);
    const QUuid sound = addItem(session, SampleItem::sound);
    // The repeats make names of 168 and 175 characters, which strain the layout as ordinary names
    // would not.
    waited(session.services().projects.renameItem(clip, u"The harbour at dusk, "_s.repeated(8)));
    waited(session.services().projects.renameItem(sound, u"Waves on a pebble beach, "_s.repeated(7)));
    session.services().sheets.setClipTool(ClipTool{ClipTool::layUnder, {sound}});
    const WindowDriver hand(*session.window());
    for (const Qt::Key key : {Qt::Key_Space, Qt::Key_Right}) {
        // Settling comes before both keys, since the first press can change what the second one
        // acts on.
        hand.settles();
        hand.key(key);
    }
    return session.window();
}

// The sound is the one item added here, so there is no added clip to lay it under.
QQuickWindow *layUnderNothing(Session &session)
{
    newLibrary(session);
    session.services().sheets.setClipTool(ClipTool{ClipTool::layUnder, {addItem(session, SampleItem::sound)}});
    return session.window();
}

QQuickWindow *addSound(Session &session)
{
    library(session);
    const QUuid clip = addItem(session, SampleItem::clip);
    const QUuid sound = addItem(session, SampleItem::sound);
    waited(session.services().projects.renameItem(clip, u"A walk along the shore, "_s.repeated(8)));
    waited(session.services().projects.renameItem(sound, u"Wind in the reeds at night, "_s.repeated(7)));
    session.services().sheets.setClipTool(ClipTool{ClipTool::addSound, {clip}});
    const WindowDriver hand(*session.window());
    for (const Qt::Key key : {Qt::Key_Space, Qt::Key_Down}) {
        hand.settles();
        hand.key(key);
    }
    return session.window();
}

// A model makes the sound, in the smallest window.
QQuickWindow *makeSound(Session &session, const QStringList &clicks)
{
    newLibrary(session);
    // The window shrinks before the tool opens, so the tool is laid out at the smallest size from
    // the start.
    session.window()->resize(session.window()->minimumSize());
    session.services().sheets.setClipTool(ClipTool{ClipTool::addSound, {addItem(session, SampleItem::clip)}});
    const WindowDriver hand(*session.window());
    hand.item(u"Make Sound"_s);
    // Order matters: in makeMusic the model control has to be clicked before the Kling entry in
    // its list can be.
    for (const QString &name : clicks)
        hand.click(name);
    return session.window();
}
QQuickWindow *addNothing(Session &session)
{
    return makeSound(session, {u"From Your Library"_s});
}
QQuickWindow *makeEffects(Session &session)
{
    return makeSound(session, {});
}
QQuickWindow *makeMusic(Session &session)
{
    return makeSound(session, {u"Music"_s, u"Model, Sonilo Video to Music"_s, u"Kling Video to Audio"_s});
}
QQuickWindow *makeVoice(Session &session)
{
    makeSound(session, {u"Voice"_s});
    // The text goes to the window after the click on Voice, and is 228 characters long.
    WindowDriver(*session.window()).type(u"The tide is coming in, and nobody has told the children. "_s.repeated(4));
    return session.window();
}

const Screens screens("video",
    {{"join-clips", join<3>}, {"join-clips-many", join<12>}, {"trim-clip", trim}, {"add-sound", addSound},
        {"add-sound-nothing", addNothing}, {"make-effects", makeEffects}, {"make-music", makeMusic}, {"make-voice", makeVoice},
        {"lay-under", layUnder}, {"lay-under-nothing", layUnderNothing}});

} // namespace
