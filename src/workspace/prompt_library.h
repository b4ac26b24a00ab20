#pragma once

#include "model/saved_prompt.h"
#include "workspace/side_file.h"

// The prompts that the user has saved in the workspace, the newest first.
class PromptLibrary : public SideFile<QList<SavedPrompt>> {
public:
    PromptLibrary();
    ~PromptLibrary() override;

    using Entry = SavedPrompt;

    // A text that is saved already moves to the top. Await saved() to know that it is on disk. Throws PeloraError.
    Entry save(const QString &text);
    void remove(const QUuid &id);
};
