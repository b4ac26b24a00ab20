#include "support/shots/screens.h"

#include "audio/trim_sound_view_model.h"
#include "model/built_in_models.h"
#include "support/queue_provider.h"
#include "support/shots/items.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"

namespace {

QQuickWindow *trim(Session &session)
{
    library(session);
    session.services().sheets.setClipTool(ClipTool{ClipTool::trim, {addItem(session, SampleItem::sound)}});
    WindowDriver(*session.window()).item(u"End 0:06.00"_s);
    WindowDriver(*session.window()).vanishes(u"Working"_s);
    return session.window();
}

// A selection with a fade, whose saving has failed.
QQuickWindow *trimSelection(Session &session)
{
    trim(session);
    auto &sheet = *qobject_cast<TrimSoundViewModel *>(session.services().sheets.tool().view);
    sheet.setStart(1.3);
    sheet.setEnd(4.25);
    sheet.fadesOut()[1].choose();
    Library &library = session.services().store.requireLibrary();
    library.setBackingUp(true);
    sheet.save();
    library.setBackingUp(false);
    return session.window();
}

// The newest sounds of a library as it looks after a while.
QList<QUuid> sounds(Session &session, int count)
{
    library(session);
    QList<QUuid> ids;
    for (const Asset *asset : session.services().store.tables().assets.rows()) {
        if (asset->type() == MediaType::audio && !asset->deletedAt && ids.size() < count)
            ids.append(asset->id);
    }
    return ids;
}

template<int count>
QQuickWindow *join(Session &session)
{
    session.services().sheets.setClipTool(ClipTool{ClipTool::join, sounds(session, count)});
    return session.window();
}

// Everything is as long as it gets, and the last join has failed.
QQuickWindow *joinLong(Session &session)
{
    const QList<QUuid> ids = sounds(session, 12);
    LibraryStore &store = session.services().store;
    store.requireLibrary().edit([&](Edit &edit) {
        for (const QUuid &id : ids) {
            if (const Generation *made = store.tables().generationIndex.first(id))
                edit.set(made, &Generation::prompt, made->prompt.repeated(3));
        }
    });
    session.services().sheets.setClipTool(ClipTool{ClipTool::join, ids});
    const WindowDriver hand(*session.window());
    store.requireLibrary().setBackingUp(true);
    hand.click(u"Join Sounds"_s);
    store.requireLibrary().setBackingUp(false);
    return session.window();
}

QQuickWindow *pick(Session &session)
{
    join<1>(session);
    const WindowDriver hand(*session.window());
    hand.click(u"All Sounds"_s);
    for (int i = 0; i < 3; ++i) {
        hand.key(Qt::Key_Down);
        hand.settles(); // the keyboard moves on with a frame
        hand.key(Qt::Key_Space);
    }
    return session.window();
}

QQuickWindow *pickNothing(Session &session)
{
    join<2>(session);
    const WindowDriver hand(*session.window());
    hand.click(u"Add Sounds…"_s);
    hand.type(u"unicorn"_s);
    hand.item(u"No sounds match."_s);
    return session.window();
}

Outside signedIn()
{
    struct Servers : QObject {
        using QObject::QObject;
        QueueProvider provider;
        StandInGateway gateway;
    };
    static Servers &servers = *new Servers(QCoreApplication::instance());
    return standIns(servers.provider.hosts(), servers.gateway.address());
}

// The sheet of a paid tool, for a sound that this model has made; an empty id stands for a sound from elsewhere.
QQuickWindow *openTool(Session &session, const FalModel &tool, const QString &maker = {})
{
    library(session);
    const QUuid id = addItem(session, SampleItem::sound);
    if (!maker.isEmpty()) {
        session.services().store.requireLibrary().edit([&](Edit &edit) {
            const GenerationRequest request{.model = maker, .prompt = u"Slow blues, late at night"_s};
            edit.insert(Generation(id, GenerationJob(std::nullopt, request), request, nullptr, 1, std::nullopt));
        });
    }
    session.services().sheets.setClipTool(ClipTool{ClipTool::soundTool, {id}, tool.id});
    return session.window();
}

QQuickWindow *split(Session &session)
{
    return openTool(session, builtIn().splitParts);
}
QQuickWindow *cleanUpMusic(Session &session)
{
    return openTool(session, builtIn().cleanUp, builtIn().music.id);
}
QQuickWindow *pullOut(Session &session)
{
    openTool(session, builtIn().pullOut);
    WindowDriver(*session.window()).type(u"a dog that barks twice"_s);
    return session.window();
}
// The text is too long.
QQuickWindow *pullOutTooMuch(Session &session)
{
    openTool(session, builtIn().pullOut);
    WindowDriver(*session.window()).type(u"a dog that barks twice, "_s.repeated(14));
    return session.window();
}
QQuickWindow *extend(Session &session)
{
    openTool(session, builtIn().extendSound);
    WindowDriver(*session.window()).type(u"the melody returns"_s);
    return session.window();
}
QQuickWindow *extendSong(Session &session)
{
    return openTool(session, builtIn().extendSound, builtIn().music.id);
}
QQuickWindow *extendEffect(Session &session)
{
    return openTool(session, builtIn().extendSound, builtIn().mireloEffect.id);
}
QQuickWindow *extendSpeech(Session &session)
{
    return openTool(session, builtIn().extendSound, builtIn().speech.id);
}

const Screens screens("audio",
    {
        {"trim-sound", trim},
        {"trim-sound-selection", trimSelection},
        {"join-sounds", join<4>},
        {"join-sounds-long", joinLong},
        {"join-sounds-pick", pick},
        {"join-sounds-pick-nothing", pickNothing},
        {"sound-tool-split", split, signedIn},
        {"sound-tool-clean-up-music", cleanUpMusic, signedIn},
        {"sound-tool-pull-out", pullOut, signedIn},
        {"sound-tool-pull-out-too-much", pullOutTooMuch},
        {"extend", extend, signedIn},
        {"extend-song", extendSong, signedIn},
        {"extend-effect", extendEffect},
        {"extend-speech", extendSpeech},
    });

} // namespace
