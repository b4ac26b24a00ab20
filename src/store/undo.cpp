/*
 * Applies a step of the open library's history, and only while no long work runs.
 */
#include "store/undo.h"

bool Undo::canApply(HistoryAction action) const
{
    if (!m_store.library() || m_store.hasLongWork())
        return false;
    const LibraryHistory &history = m_store.library()->history();
    return !(action == HistoryAction::redo ? history.redo() : history.undo()).empty();
}

QCoro::Task<> Undo::applyHistory(HistoryAction action)
{
    if (!canApply(action))
        co_return;
    // Keeps the library alive across the wait.
    const std::shared_ptr<Library> library = m_store.library();
    // Nothing suspends between the check and this claim.
    const auto running = m_store.begin(LibraryStore::Work::Local);
    co_await library->history().apply(library, action);
}
