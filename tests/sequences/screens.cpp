/*
 * Sets up the windows that show sequences: the editor, the browser of saved sequences and the
 * picker. The table at the end pairs a name with a function that takes a Session, fills its
 * library, goes to a page and returns the window. The functions build on each other: selected
 * starts from sequence and smallest from selected, while the browser screens with cards start from
 * browse. A session can come with sequences of other screens, which is why browse clears them away
 * first.
 */
#include "support/shots/screens.h"

#include "base/json.h"
#include "model/sequence.h"
#include "model/storyboard.h"
#include "support/shots/items.h"

namespace {

QList<QUuid> newest(Session &session, MediaType type, int count)
{
    // Takes the first matches in the order of the table's rows and doesn't sort them itself. Items
    // in the trash are passed over, and the list is shorter than count if there are too few.
    QList<QUuid> ids;
    for (const Asset *asset : session.services().store.tables().assets.rows()) {
        if (asset->type() == type && !asset->deletedAt && ids.size() < count)
            ids.append(asset->id);
    }
    return ids;
}

// Opens a new sequence of so many clips, and as many sounds at different times.
template<int clips, int sounds>
QQuickWindow *sequence(Session &session)
{
    // The counts are template arguments so that sequence<5, 2> is a plain function of a Session,
    // which can stand in the table of screens as it is.
    QQuickWindow *window = library(session);
    Services &services = session.services();
    const QUuid id =
        services.savedSequences.createSequence(newest(session, MediaType::video, clips), {}, u"A day at the harbour"_s);
    services.savedSequences.changeSequence(id, u"Change"_s, [&](SequenceDraft &draft) {
        // Cuts 0.4 seconds from the start of the second clip and of each third one after it: with
        // five clips, those at index 1 and 4. The function selected relies on the second clip
        // being trimmed.
        for (qsizetype i = 1; i < draft.clips.size(); i += 3)
            draft.clips[i].start = 0.4;
        for (const QUuid &sound : newest(session, MediaType::audio, sounds)) {
            // The number of sounds so far serves as the time, so they start at 0, 1, 2 and so on,
            // with volumes of 1, 0.5, 0.33 and falling.
            const double at = double(draft.sounds.size());
            draft.sounds.append({.id = QUuid::createUuid(), .assetID = sound, .at = at, .volume = 1 / (at + 1)});
        }
    });
    // The record is looked up after the change, so the page opens with the trimmed clips and the
    // sounds.
    services.pages.openSequence(*services.store.tables().sequences.record(id));
    return window;
}

// The second clip and the first sound are selected.
template<int clips, int sounds>
QQuickWindow *selected(Session &session)
{
    QQuickWindow *window = sequence<clips, sounds>(session);
    const Tables &tables = session.services().store.tables();
    // Needs at least two clips. This one was trimmed by sequence, hence "plays part of the clip"
    // in the label below.
    const SequenceClip clip = tables.sequences.record(session.services().state.mode().id)->clips()[1];
    // Worked out with the functions of the program, as the label holds the played length and the
    // sample clips may differ in theirs.
    const QString length = playedClock(playedLength(clip, *tables.assets.record(clip.assetID)));
    const WindowDriver hand(*window);
    hand.click(u"Clip 2, %1, plays part of the clip"_s.arg(length));
    // The click has selected the clip. The two tabs then carry the focus on to the sounds, where
    // the right key selects the first one.
    for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Right})
        hand.key(key);
    return window;
}

QQuickWindow *smallest(Session &session)
{
    QQuickWindow *window = selected<8, 3>(session);
    // Resized at the end, so that the click and the keys of selected still find the window at its
    // former size.
    window->resize(window->minimumSize());
    return window;
}

// The file of one clip is gone.
QQuickWindow *missing(Session &session)
{
    QQuickWindow *window = newLibrary(session);
    Services &services = session.services();
    const QUuid clip = addItem(session, SampleItem::clip), gone = addItem(session, SampleItem::clip);
    const Tables &tables = services.store.tables();
    // Just the path in the record changes; it now names a file that isn't there. The other clip
    // keeps its file, so the screen shows both kinds side by side.
    services.store.requireLibrary().edit(
        [&](Edit &edit) { edit.set(tables.assets.record(gone), &Asset::localFilePath, u"Inbox/gone.mp4"_s); });
    const QUuid id = services.savedSequences.createSequence({gone, clip}, {}, u"A day at the harbour"_s);
    services.pages.openSequence(*tables.sequences.record(id));
    // Looks for the message before the window is handed over, so that the screen is about the
    // missing file and not the moment before it is noticed.
    WindowDriver(*window).item(u"“gone.mp4” is missing."_s);
    return window;
}

constexpr QSize usualWindow{1360, 880};
// A fixed size, unlike that of smallest, which asks the window for its minimum. A change of that
// minimum doesn't reach the screens that use this one.
constexpr QSize smallestWindow{1000, 660};

// Sequences of every kind: with many clips, with a long name and sounds, empty, and a storyboard.
QQuickWindow *browse(Session &session, QSize size)
{
    QQuickWindow *window = library(session);
    window->resize(size);
    Services &services = session.services();
    // Held by value, because each deletion below changes the rows of the table while the loop is
    // still running.
    const Rows<ClipSequence> before = services.store.tables().sequences.rows(); // from other screens
    for (const ClipSequence *sequence : before)
        services.savedSequences.deletePermanently(sequence->id);
    QList<QUuid> clips;
    QList<QUuid> sounds;
    for (const Asset *asset : services.store.tables().assets.rows()) {
        if (isLive(asset, MediaType::video))
            clips.append(asset->id);
        else if (isLive(asset, MediaType::audio))
            sounds.append(asset->id);
    }
    const auto add = [&](const QString &title, int count) {
        const QUuid id = services.savedSequences.createSequence(clips.mid(0, count), {}, title);
        // Moves the first clip to the end, so that the next sequence begins with another picture.
        // From clips a, b, c the empty sequence takes none, and "Harbour at dusk" then gets b. The
        // library must hold at least one video, as takeFirst needs an entry.
        clips.append(clips.takeFirst());
        return id;
    };
    add(u"Nothing yet"_s, 0);
    add(u"Harbour at dusk"_s, 1);
    const QUuid plan = add(u"The lighthouse keeper"_s, 3);
    services.store.requireLibrary().edit([&](Edit &edit) {
        // Having storyboard data is what makes a sequence a storyboard. Six empty shots are enough
        // for its card.
        edit.set(services.store.tables().sequences.record(plan), &ClipSequence::storyboardData,
            std::optional(encodeJson(Storyboard{.shots = QList<StoryShot>(6)})));
    });
    const QUuid film = add(u"A long walk along the shore, from the pier to the old boathouse and all the way back again"_s, 9);
    services.savedSequences.addSounds(film, sounds.mid(0, 2), [](const Asset &) { return 3; });
    add(u"Market day"_s, 4);
    services.state.setFilter({});
    // The browser is entered last, when all five sequences are there, so its cards are put in
    // order with the full list at hand.
    services.state.setMode({WorkspaceMode::sequences});
    return window;
}
QQuickWindow *sequences(Session &session)
{
    return browse(session, usualWindow);
}
QQuickWindow *sequencesSmallest(Session &session)
{
    return browse(session, smallestWindow);
}

QQuickWindow *trashed(Session &session)
{
    browse(session, usualWindow);
    Services &services = session.services();
    // A copy for the same reason as in browse: trashing changes the rows.
    const Rows<ClipSequence> listed = services.store.tables().sequences.rows();
    // Three of the five sequences that browse makes; first(3) relies on there being that many.
    for (const ClipSequence *sequence : listed.first(3))
        services.savedSequences.trashSequence(sequence->id);
    services.state.setFilter({.location = Place::trash});
    return session.window();
}

QQuickWindow *nothing(Session &session, QSize size)
{
    // Starts from newLibrary and not from browse, so that no sequence is made before the browser
    // opens.
    newLibrary(session)->resize(size);
    session.services().state.setMode({WorkspaceMode::sequences});
    return session.window();
}
QQuickWindow *none(Session &session)
{
    return nothing(session, usualWindow);
}
QQuickWindow *noneSmallest(Session &session)
{
    return nothing(session, smallestWindow);
}

QQuickWindow *unmatched(Session &session)
{
    browse(session, usualWindow);
    // None of the titles that browse gives contains this word, and its sequences belong to no
    // project whose name could match.
    session.services().state.setFilter({.search = u"unicorn"_s});
    return session.window();
}

std::function<QQuickWindow *(Session &)> pick(MediaType kind, QSize size, const QString &search = {})
{
    // Captures by value, since the function is called long after pick has returned and its
    // arguments are gone.
    return [=](Session &session) {
        library(session)->resize(size);
        SequencePicker &picker = *session.root().storyboards()->picker();
        // Nothing is confirmed on these screens, so the callback for the chosen items has no work
        // to do.
        picker.open({.kind = kind}, [](const QList<QUuid> &) {});
        picker.setWhere(u"all"_s);
        const WindowDriver hand(*session.window());
        hand.settles();
        // Without a search, three steps down with a space each choose three items. With a search
        // the loop doesn't run at all, as there is nothing to choose.
        for (int i = 0; i < 3 && search.isEmpty(); ++i) {
            hand.key(Qt::Key_Down);
            hand.settles(); // the keyboard moves on with a frame
            hand.key(Qt::Key_Space);
        }
        if (!search.isEmpty()) {
            hand.type(search);
            hand.item(u"Nothing matches."_s);
        }
        return session.window();
    };
}

// Built before main runs, so the entries are functions that wait for a Session and not finished
// windows. The entries with afterClick name a button by its text, so a changed text has to be
// changed here as well.
const Screens screens("sequences",
    {
        {"editor-empty", sequence<0, 0>},
        {"editor", selected<5, 2>},
        {"editor-many", sequence<30, 5>},
        {"editor-smallest", smallest},
        {"editor-missing", missing},
        {"trim", afterClick(selected<5, 2>, "Trim Clip")},
        {"browser", sequences},
        {"browser-smallest", sequencesSmallest},
        {"browser-trash", trashed},
        {"browser-none", none},
        {"browser-none-smallest", noneSmallest},
        {"browser-unmatched", unmatched},
        {"browser-rename", afterClick(sequences, "Rename")},
        {"browser-delete", afterClick(trashed, "Delete Permanently")},
        {"picker-clips", pick(MediaType::video, usualWindow)},
        {"picker-sounds", pick(MediaType::audio, usualWindow)},
        {"picker-nothing", pick(MediaType::image, usualWindow, u"unicorn"_s)},
        {"picker-smallest", pick(MediaType::video, smallestWindow)},
    });

} // namespace
