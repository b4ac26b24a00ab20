/*
 * Holds the item that the asset mode names, with the work on it. Changes of the mode, the
 * workspace, the library and the work lead to update, which looks both up again. Marks and
 * arrivals aren't stored here: their getters ask the objects that own them, and their signals are
 * passed on.
 */
#include "viewer/asset_view_model.h"

#include "shell/pages.h"
#include "ui/announcer.h"

AssetViewModel::AssetViewModel(const Shell &shell, Jobs &jobs, Marking &marking, const ResultArrivals &arrivals)
    : m_shell(shell)
    , m_jobs(jobs)
    , m_marking(marking)
    , m_arrivals(arrivals)
{
    connect(&shell.state, &WorkspaceState::modeChanged, this, &AssetViewModel::update);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &AssetViewModel::update);
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (m_item.isThere() && changes.tables() & (LibraryTable::assets | LibraryTable::generations))
            update();
    });
    connect(&marking, &Marking::changed, this, &AssetViewModel::marksChanged);
    connect(&arrivals, &ResultArrivals::workChanged, this, &AssetViewModel::update);
    connect(&arrivals, &ResultArrivals::arrivalChanged, this, &AssetViewModel::arrivalChanged);
    shell.pages.add({.mode = WorkspaceMode::asset, .page = {"Viewer/AssetView", this}, .under = [&shell] {
                         return shell.state.viewingContactAsset() ? WorkspaceMode::contactSheets : WorkspaceMode::gallery;
                     }});
}

void AssetViewModel::update()
{
    const WorkspaceMode &mode = m_shell.state.mode();
    const bool shown = mode.kind == WorkspaceMode::asset;
    // The former item is kept for the comparison below; outside the asset mode the item becomes an
    // empty one.
    const MediaItem before = std::exchange(m_item, shown ? MediaItem::of(m_shell, mode.id) : MediaItem());
    // Asked of the arrivals and not of the jobs, so that work still counts while its finished
    // picture is being decoded.
    m_work = shown ? m_arrivals.workOn(mode.id) : std::nullopt;
    Q_EMIT changed();
    // Marks and arrival are both matched against the item's id, so another item changes them too.
    Q_EMIT marksChanged();
    Q_EMIT arrivalChanged();
    // Clips and sounds take the keyboard each, and so are heard anyway.
    const QString picture = rawText(MediaType::image);
    if (before.id != m_item.id && before.type == picture && m_item.type == picture)
        m_shell.announcer.say(m_item.name);
}

bool AssetViewModel::autoplay() const
{
    return m_shell.state.autoplayID() == m_item.id;
}

bool AssetViewModel::hasArrived() const
{
    // The last arrival can outlast a move to another item, hence the comparison of ids.
    return m_item.isThere() && m_arrivals.arrival() && m_arrivals.arrival()->id == m_item.id;
}

bool AssetViewModel::pressMarking(int key, int modifiers, bool repeated)
{
    // Arrows and Enter on the keypad carry KeypadModifier, so it is let through. With Ctrl or
    // Shift the key is left to others.
    if (!isBeingMarked() || modifiers & ~Qt::KeypadModifier)
        return false;
    switch (key) {
    case Qt::Key_Escape:
    case Qt::Key_Return:
    case Qt::Key_Enter:
        if (!repeated) // or else the key that led here is still held
            m_marking.finish();
        return true;
    case Qt::Key_Left:
    case Qt::Key_Right:
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_Delete:
        // Taken without doing anything, so that the key goes no further while areas are being
        // marked.
        return true;
    }
    return false;
}

bool AssetViewModel::asksFullScreen(int key, int modifiers) const
{
    // F and Shift+F both count; any other modifier, such as Ctrl, leaves the key alone.
    return key == Qt::Key_F && !(modifiers & ~Qt::ShiftModifier) && m_item.type == rawText(MediaType::video);
}
