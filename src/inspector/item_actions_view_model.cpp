/*
 * Lists what can be done with the inspected item and does it. Each change of the inspection
 * rebuilds the tool and link buttons, and a press goes back to the shell's item actions with the
 * same item. The constructor also adds an action for videos that saves a frame through a
 * coroutine. Running saves and their notes are kept by clip ID, so a save that outlasts the
 * inspection of its clip can't be told of another item.
 */
#include "inspector/item_actions_view_model.h"

#include "shell/alerts.h"
#include "video/video.h"

ItemActionsViewModel::ItemActionsViewModel(const Shell &shell, Inspected &inspected, Video &video)
    : m_shell(shell)
    , m_inspected(inspected)
    , m_video(video)
{
    shell.alerts.follow(*this);
    // Removes the note of the ID that is inspected at this moment, so the signal has to come
    // before the ID changes.
    connect(&inspected, &Inspected::leaving, this, [this] {
        m_notes.remove(m_inspected.assetID());
        m_shell.itemActions.panels().close();
    });
    connect(&inspected, &Inspected::changed, this, &ItemActionsViewModel::update);
    shell.itemActions.add(ItemMenu::saveFrame, ActionPlace::tool, [this](const ItemTargets &items) -> std::optional<Choice> {
        if (items.clicked.type() != MediaType::video)
            return {};
        // The ID is copied into the action, since the item targets are only borrowed for this call
        // and the choice is made later.
        const auto save = [this, id = items.clicked.id](ClipFrame frame) { return [=, this] { saveFrame(id, frame); }; };
        return Choice{.title = u"Save Frame"_s,
            .symbol = u"photo"_s,
            .tip = u"Save the first or last frame as an image in your library. Free; nothing is sent."_s,
            .choices = {{.title = u"Last Frame"_s, .action = save(ClipFrame::last)},
                {.title = u"First Frame"_s, .action = save(ClipFrame::first)}}};
    });
}

void ItemActionsViewModel::update()
{
    // An item that stops being live while it is shown must not keep a panel open.
    if (!isOffered())
        m_shell.itemActions.panels().close();
    m_tools.set(buttons(ActionPlace::tool));
    m_links.set(buttons(ActionPlace::link));
    Q_EMIT changed();
}

bool ItemActionsViewModel::isOffered() const
{
    return isLive(m_inspected.asset());
}

QList<ActionButton> ItemActionsViewModel::buttons(ActionPlace place) const
{
    if (!isOffered())
        return {};
    return m_shell.itemActions.buttons({*m_inspected.asset(), {m_inspected.assetID()}, place});
}

QList<Choice> ItemActionsViewModel::press(const ActionButton &button)
{
    if (!isOffered())
        return {};
    return m_shell.itemActions.press(button.id, {*m_inspected.asset(), {m_inspected.assetID()}, button.place});
}

void ItemActionsViewModel::saveFrame(const QUuid &clipID, ClipFrame which)
{
    // While one frame of a clip is being saved, a press for either of its frames does nothing.
    if (!m_saving.contains(clipID))
        run(extractFrame(clipID, which));
}

// Another clip may be inspected before the frame is there, so what is told of it belongs to its own clip.
QCoro::Task<> ItemActionsViewModel::extractFrame(QUuid clipID, ClipFrame which)
{
    // Set up before the clip enters the set, so that it leaves again at the end; otherwise
    // saveFrame() would go on refusing it. Its signal also announces the note that is stored last.
    const auto end = m_whileAlive.atEnd([this, clipID] {
        m_saving.remove(clipID);
        Q_EMIT changed();
    });
    m_saving.insert(clipID);
    m_notes.remove(clipID);
    Q_EMIT changed();
    const QUuid frameID = co_await m_whileAlive(m_video.edits().extractFrame(clipID, which));
    const Asset *frame = m_shell.store.tables().assets.record(frameID);
    // If the user has gone to another item meanwhile, the frame is kept but no note is stored.
    if (frame && clipID == m_inspected.assetID())
        m_notes.insert(clipID, u"Saved %1. Find it in this clip's lineage or the gallery."_s.arg(frame->filename()));
}
