#include "app/central_view_model.h"

#include "intake/library_clipboard.h"
#include "shell/alerts.h"
#include "shell/app_bus.h"
#include "ui/edit_focus.h"

#include <algorithm>

CentralViewModel::CentralViewModel(const Shell &shell)
    : m_alerts(shell.alerts)
    , m_store(shell.store)
    , m_state(shell.state)
{
    connect(&m_state, &WorkspaceState::modeChanged, this, &CentralViewModel::update);
    connect(&m_store, &LibraryStore::changed, this, &CentralViewModel::leaveTrashed);
    connect(&shell.clipboard, &LibraryClipboard::peloraItemsPasted, this, &CentralViewModel::showPasted);
    connect(&shell.bus, &AppBus::promptLeft, this, &CentralViewModel::keyboardAsked);
}

// What the user opens, unlike a page to which an arrow key, a tab or a letter of the search leads. A result may take the place of
// the item or job that is open.
static WorkspaceMode opened(const WorkspaceMode &mode)
{
    switch (mode.kind) {
    case WorkspaceMode::sequence:
    case WorkspaceMode::lineage:
        return {.kind = mode.kind, .id = mode.id};
    case WorkspaceMode::contactSheet:
        return {.kind = mode.kind};
    case WorkspaceMode::asset:
    case WorkspaceMode::generation:
        return {.kind = WorkspaceMode::asset};
    default:
        return {};
    }
}

void CentralViewModel::update()
{
    m_isLive = showsAsset() && isLive(m_store.tables().assets.record(m_state.mode().id));
    m_row = showsAsset() ? m_state.assetSequence().indexOf(m_state.mode().id) : -1;
    Q_EMIT changed();
    const WorkspaceMode opened = ::opened(m_state.mode());
    if (std::exchange(m_opened, opened) != opened && opened.kind != WorkspaceMode::gallery)
        Q_EMIT keyboardAsked();
}

// Unless the window has gone to another project meanwhile.
void CentralViewModel::showPasted(const QList<QUuid> &assetIDs)
{
    const Asset *first = m_store.tables().assets.record(assetIDs.first());
    if (!first || first->projectID != m_state.filter().location.projectID())
        return;
    m_state.setMode({});
    m_state.selectArrived({assetIDs.begin(), assetIDs.end()}, first->id);
    if (isKeyboardFree() && !m_alerts.asking()) // whoever types, chooses or answers goes on doing so
        Q_EMIT keyboardAsked();
}

QString CentralViewModel::returnTitle() const
{
    return u"Back to "_s + m_state.assetReturnMode().title();
}

QString CentralViewModel::position() const
{
    return m_row < 0 ? QString() : u"%1 of %2"_s.arg(m_row + 1).arg(m_state.assetSequence().size());
}

void CentralViewModel::step(int offset)
{
    m_state.stepAsset(offset, [this](const QUuid &id) { return isLive(m_store.tables().assets.record(id)); });
}

// An item that is moved to the Trash while it is shown gives way to the next one. One that was opened there stays.
void CentralViewModel::leaveTrashed()
{
    const Asset *shown = showsAsset() ? m_store.tables().assets.record(m_state.mode().id) : nullptr;
    if (!shown || !std::exchange(m_isLive, isLive(shown)) || m_isLive)
        return;
    const QList<QUuid> &sequence = m_state.assetSequence();
    const auto at = std::ranges::find(sequence, shown->id);
    if (at != sequence.end()) {
        const auto isShown = [this](const QUuid &id) { return isLive(m_store.tables().assets.record(id)); };
        if (const auto next = std::find_if(at, sequence.end(), isShown); next != sequence.end())
            return m_state.openAsset(*next, {});
        if (const auto last = std::find_if(std::reverse_iterator(at), sequence.rend(), isShown); last != sequence.rend())
            return m_state.openAsset(*last, {});
    }
    m_state.select({}, std::nullopt);
    close();
}

void CentralViewModel::close()
{
    m_state.setMode(m_state.assetReturnMode());
}

bool CentralViewModel::press(int key, int modifiers)
{
    if (modifiers & ~Qt::KeypadModifier)
        return false;
    if (key == Qt::Key_Escape) {
        close();
        return true;
    }
    if (!showsAsset())
        return false;
    switch (key) {
    case Qt::Key_Left:
    case Qt::Key_Up:
        step(-1);
        return true;
    case Qt::Key_Right:
    case Qt::Key_Down:
        step(1);
        return true;
    }
    return false;
}
