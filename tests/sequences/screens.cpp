#include "support/shots/screens.h"

namespace {

QList<QUuid> newest(Session &session, MediaType type, int count)
{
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
    QQuickWindow *window = library(session);
    Services &services = session.services();
    const QUuid id =
        services.savedSequences.createSequence(newest(session, MediaType::video, clips), {}, u"A day at the harbour"_s);
    services.savedSequences.changeSequence(id, u"Change"_s, [&](SequenceDraft &draft) {
        for (qsizetype i = 1; i < draft.clips.size(); i += 3)
            draft.clips[i].start = 0.4;
        for (const QUuid &sound : newest(session, MediaType::audio, sounds)) {
            const double at = double(draft.sounds.size());
            draft.sounds.append({.id = QUuid::createUuid(), .assetID = sound, .at = at, .volume = 1 / (at + 1)});
        }
    });
    services.pages.openSequence(*services.store.tables().sequences.record(id));
    return window;
}

// Two clips and a sound are selected.
template<int clips, int sounds>
QQuickWindow *selected(Session &session)
{
    QQuickWindow *window = sequence<clips, sounds>(session);
    const WindowDriver hand(*window);
    hand.click(u"Clip 2"_s);
    return window;
}

QQuickWindow *smallest(Session &session)
{
    QQuickWindow *window = selected<8, 3>(session);
    window->resize(window->minimumSize());
    return window;
}

const Screens screens("sequences",
    {
        {"editor-empty", sequence<0, 0>},
        {"editor", selected<5, 2>},
        {"editor-many", sequence<30, 5>},
        {"editor-smallest", smallest},
        {"trim", afterClick(selected<5, 2>, "Trim Clip")},
    });

} // namespace
