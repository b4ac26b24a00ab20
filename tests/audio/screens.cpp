#include "support/shots/screens.h"

#include "audio/trim_sound_view_model.h"
#include "support/shots/items.h"

namespace {

QQuickWindow *trim(Session &session)
{
    library(session);
    session.services().state.setClipTool(ClipTool{ClipTool::trim, {addItem(session, SampleItem::sound)}});
    WindowDriver(*session.window()).item(QStringLiteral("End 0:06.00"));
    WindowDriver(*session.window()).vanishes(QStringLiteral("Working"));
    return session.window();
}

// A selection with a fade, whose saving has failed.
QQuickWindow *trimSelection(Session &session)
{
    trim(session);
    auto &sheet = *qobject_cast<TrimSoundViewModel *>(session.services().toolSheets.page().view);
    sheet.setStart(1.3);
    sheet.setEnd(4.25);
    sheet.fadesOut()[1].choose();
    Library &library = session.services().store.requireLibrary();
    library.setBackingUp(true);
    sheet.save();
    library.setBackingUp(false);
    return session.window();
}

const Screens screens("audio", {{"trim-sound", trim}, {"trim-sound-selection", trimSelection}});

} // namespace
