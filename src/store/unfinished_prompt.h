#pragma once

#include "model/saved_composer.h"
#include "store/library_store.h"

// The prompt that the user is writing, kept in the workspace until it is open again. What can't be read counts as no prompt,
// since nobody wants to be asked about one.
class UnfinishedPrompt : public SideFile<std::optional<SavedComposer>> {
public:
    explicit UnfinishedPrompt(LibraryStore &store);

    const std::optional<SavedComposer> &keptComposer() const { return entries; }
    void keepComposer(const SavedComposer &composer); // call it when something has changed; issue() says when that fails

    Reader reader() const;
    void load(const Contents &contents);
    Inspection inspection() const override;
    // The last chance to keep a prompt, before another workspace takes the place of this one.
    std::function<void()> beforeLeaving = [] {};

protected:
    DecodeSideFile decoder() const override;
    bool canReplaceFile() const override { return false; } // the next change of the prompt does that unasked

private:
    const LibraryStore &m_store;
    bool m_told = false; // that the prompt can't be saved
};
