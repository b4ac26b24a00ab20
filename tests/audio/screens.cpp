/*
 * Sets up the windows of the sound tools and the sound composer for screenshots. Each function
 * brings a session into one state and returns its window, and the table at the end gives that
 * function a name and, where payment matters, the outside world it runs in. The usual path is to
 * fill the library, open a sheet or begin a draft, and then work the window as a user would.
 * Failures are brought about by marking the library as backing up for the length of one action.
 */
#include "support/shots/screens.h"

#include "audio/trim_sound_view_model.h"
#include "model/built_in_models.h"
#include "support/queue_provider.h"
#include "support/shots/items.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"
#include "support/waited.h"

namespace {

// Returns only once the end of the sound is shown and the work on it is over, so trimSelection()
// can go on from a finished sheet.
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
    // The cast holds only because trim() has just opened this very sheet.
    auto &sheet = *qobject_cast<TrimSoundViewModel *>(session.services().sheets.tool().view);
    sheet.setStart(1.3);
    // Start and end both lie within the six seconds of the sample.
    sheet.setEnd(4.25);
    sheet.fadesOut()[1].choose();
    Library &library = session.services().store.requireLibrary();
    // Saving fails while the library is backing up. The mark is taken off again right after, so
    // only the message of the failure stays.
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
    // Takes sounds in the order of the rows and skips deleted ones. With fewer than count in the
    // library, the list is simply shorter.
    for (const Asset *asset : session.services().store.tables().assets.rows()) {
        if (asset->type() == MediaType::audio && !asset->deletedAt && ids.size() < count)
            ids.append(asset->id);
    }
    return ids;
}

// With the count as a template argument, join<4> is a plain function that fits into the table like
// the others.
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
    // The prompts are tripled before the sheet opens, so it shows the long ones from the start. A
    // sound without a generation has no prompt and is left alone.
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
    // Each round goes one sound down and presses Space there, which picks three in all.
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
    // Looking for this text makes sure that the search has come to its end before the picture is
    // taken.
    hand.item(u"No sounds match."_s);
    return session.window();
}

// The sheet of a paid tool, for a sound that this model has made; an empty id stands for a sound from elsewhere.
QQuickWindow *openTool(Session &session, const FalModel &tool, const QString &maker = {})
{
    library(session);
    const QUuid id = addItem(session, SampleItem::sound);
    // A generation under the id of the sound itself marks it as made by that model. It has to be
    // in the library before the sheet opens, because the sheet is set up for the sound as it is
    // then.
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
    // 24 characters repeated 14 times make 336.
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

// The sound composer with what somebody has begun.
std::function<QQuickWindow *(Session &)> compose(
    AudioKind kind, const FalModel &model, const char *words, const char *lyrics = "", QSize size = {})
{
    // Runs later, once a session exists. The model is copied into the closure, but of the words
    // and lyrics only the pointers are, so callers must pass text that lives as long as the
    // program, such as literals.
    return [=](Session &session) {
        library(session);
        waited(session.root().payment()->account().refresh());
        // The default size is invalid, which leaves the window as it is.
        if (size.isValid())
            session.window()->resize(size);
        AudioComposer &audio = *session.root().audioComposer();
        audio.startAudio();
        audio.draft().setKind(kind);
        audio.draft().setModel(model);
        audio.draft().setText(QString::fromUtf8(words));
        // Without lyrics the field isn't touched, so the draft looks like one whose lyrics are
        // still missing.
        if (*lyrics)
            audio.draft().set(u"lyrics"_s, QString::fromUtf8(lyrics));
        // The price has to be there before the window settles, or the picture could show the
        // composer without it.
        waited(session.root().payment()->billing().refresh({model.id}));
        WindowDriver(*session.window()).settles();
        return session.window();
    };
}

QQuickWindow *refused(Session &session)
{
    // compose() only returns a function, hence the second pair of parentheses that runs it.
    compose(AudioKind::effect, builtIn().soundEffect, "Rain on a tin roof")(session);
    Library &library = session.services().store.requireLibrary();
    library.setBackingUp(true);
    WindowDriver(*session.window()).click(u"Generate"_s);
    // The library may be released only after the message is there, since the refusal depends on it
    // still backing up.
    WindowDriver(*session.window()).item(u"Dismiss message"_s);
    library.setBackingUp(false);
    return session.window();
}

// The stand-ins outlive the window that asks them.
struct Servers : QObject {
    using QObject::QObject;
    QueueProvider provider;
    StandInGateway gateway;
};
Servers &servers()
{
    // Made at the first call, when the application exists, and owned by it. Every session shares
    // this one pair.
    static auto *const servers = new Servers(QCoreApplication::instance());
    return *servers;
}
Outside signedIn()
{
    servers().gateway.setPrice(builtIn().music.id, QJsonObject{{"credits", 1200}});
    const auto price = [](double rate, const char *per) { return QJsonObject{{"credits", 9}, {"per", per}, {"rate", rate}}; };
    servers().gateway.setPrice(builtIn().speech.id, price(0.0257, "character"));
    servers().gateway.setPrice(builtIn().geminiSpeech.id, price(0.0041, "byte"));
    servers().gateway.setPrice(builtIn().minimaxSpeech.id, price(0.05, "second"));
    // Null in place of a price stands for a model that credits don't pay for, as "compose-unpaid"
    // shows with the other one.
    servers().gateway.setPrice(builtIn().kokoroHindi.id, QJsonValue::Null);
    servers().gateway.setPrice(builtIn().dia.id, QJsonValue::Null);
    return standIns(servers().provider.hosts(), servers().gateway.address());
}
// The gateway gets no address, so only the user's own key is left to pay.
Outside ownKey()
{
    return standIns(servers().provider.hosts(), {});
}

constexpr QSize smallest{1000, 660};
const char *const greeting = "Hello there. The rain in the harbour fell all night, and by the morning the boats were gone.";
const char *const song = "[Verse]\nLanterns on the water\nNobody is home\nAll the boats are sleeping\nUnder sheets of foam\n"
                         "[Chorus]\nRow, row\nWherever we go\nThe river will know\nOh, oh\nThe river will know\n";

// The panel of the composer's button with this name.
std::function<QQuickWindow *(Session &)> choose(
    AudioKind kind, const FalModel &model, const QString &button, QSize size = {1360, 880})
{
    // The button is found by its full name, which includes the current model or voice. It must
    // therefore fit the model that is passed in.
    return [=](Session &session) {
        compose(kind, model, greeting, "", size)(session);
        QStringList ids;
        // The panel lists all models of this kind, so the prices of all are fetched, and not just
        // that of the chosen one.
        for (const FalModel &each : models(kind))
            ids.append(each.id);
        waited(session.root().payment()->billing().refresh(ids));
        WindowDriver(*session.window()).click(button);
        return session.window();
    };
}

const Screens screens("audio",
    {
        {"compose", compose(AudioKind::voice, builtIn().elevenV4, ""), signedIn},
        {"compose-voice", compose(AudioKind::voice, builtIn().geminiSpeech, greeting), signedIn},
        {"compose-dialogue", compose(AudioKind::voice, builtIn().elevenDialogue, ""), signedIn},
        {"compose-song", compose(AudioKind::music, builtIn().minimaxMusic, "Slow folk, one guitar", song), signedIn},
        {"compose-song-missing", compose(AudioKind::music, builtIn().minimaxMusic, "Slow folk, one guitar"), ownKey},
        {"compose-shortfall", compose(AudioKind::music, builtIn().music, "Slow folk, one guitar"), signedIn},
        {"compose-unpaid", compose(AudioKind::voice, builtIn().dia, greeting), signedIn},
        {"compose-no-key", compose(AudioKind::effect, builtIn().soundEffect, "Rain on a tin roof")},
        {"compose-refused", refused, ownKey},
        {"compose-smallest", compose(AudioKind::voice, builtIn().minimaxSpeech, greeting, "", smallest), signedIn},
        {"compose-smallest-song", compose(AudioKind::music, builtIn().murekaSong, "Slow folk", song, smallest), ownKey},
        {"compose-models", choose(AudioKind::voice, builtIn().dia, u"Model, Dia"_s), signedIn},
        {"compose-models-smallest", choose(AudioKind::voice, builtIn().dia, u"Model, Dia"_s, smallest), signedIn},
        {"compose-models-key", choose(AudioKind::effect, builtIn().stableEffect, u"Model, Stable Audio 3 SFX"_s), ownKey},
        {"compose-voices", choose(AudioKind::voice, builtIn().speech, u"Voice, Rachel"_s), signedIn},
        {"compose-voices-smallest", choose(AudioKind::voice, builtIn().sarvamSpeech, u"Voice, Shubh"_s, smallest), signedIn},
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
