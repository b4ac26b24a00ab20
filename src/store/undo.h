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
    bool canUndoLibrary() const { return canApply(false); }
    bool canRedoLibrary() const { return canApply(true); }
    QCoro::Task<> applyHistory(bool redo);

private:
    bool canApply(bool redo) const;

    LibraryStore &m_store;
};
