#pragma once

#include "store/library_store.h"

// The end of what lies in the Trash. It can't be undone.
class Trash {
public:
    explicit Trash(LibraryStore &store)
        : m_store(store)
    {
    }

    // Deletes the items, contact sheets and sequences that are in the Trash now, with their files and records, and returns how
    // many items that were. What they cost stays in the ledger. The window goes on meanwhile; whatever ends the process, each
    // item is still there as a whole, or gone.
    QCoro::Task<int> emptyTrash();

private:
    LibraryStore &m_store;
};

// Deletes a contact sheet for good. The jobs of its comparison remember that, or the next opening would make it a new one.
void deleteSheet(Edit &edit, const Tables &tables, const ContactSheet &sheet);
