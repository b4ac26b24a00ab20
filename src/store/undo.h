#pragma once

#include "store/library_store.h"

// Undo and Redo of the open library, for its menu.
class Undo {
public:
    explicit Undo(LibraryStore &store)
        : m_store(store)
    {
    }

    // Undo and Redo are off while jobs, imports or exports run, since these rely on what they have found. So the answers change
    // with the store's history, rows and work.
    bool canUndoLibrary() const { return canApply(HistoryAction::undo); }
    bool canRedoLibrary() const { return canApply(HistoryAction::redo); }
    QCoro::Task<> applyHistory(HistoryAction action);

private:
    bool canApply(HistoryAction action) const;

    LibraryStore &m_store;
};
