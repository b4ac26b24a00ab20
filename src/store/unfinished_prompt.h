#pragma once

#include "model/saved_composer.h"
#include "store/library_store.h"

// The prompt that the user is writing, kept in the workspace until it is open again.
class UnfinishedPrompt : public SideFile<std::optional<SavedComposer>> {
public:
    explicit UnfinishedPrompt(LibraryStore &store);

    const std::optional<SavedComposer> &keptComposer() const { return entries; }
    void keepComposer(const SavedComposer &composer); // call it when something has changed; issue() says when that fails

    // A file that can't be read makes room for the next prompt: nobody wants to be asked about it.
    Reader reader() const;

private:
    const LibraryStore &m_store;
};
