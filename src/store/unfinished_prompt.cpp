#include "store/unfinished_prompt.h"

UnfinishedPrompt::UnfinishedPrompt(LibraryStore &store)
    : SideFile(QStringLiteral("composer.json"), QStringLiteral("unfinished prompt and its settings"), {})
    , m_store(store)
{
    store.addSideFile(*this);
}

void UnfinishedPrompt::keepComposer(const SavedComposer &composer)
{
    if (!m_store.library())
        return;
    entries = composer;
    persist();
}

UnfinishedPrompt::Reader UnfinishedPrompt::reader() const
{
    return [read = SideFile::reader()](const std::optional<Folder> &workspace) {
        Contents contents = read(workspace);
        if (contents.state.unreadable)
            contents.state = {workspace};
        return contents;
    };
}
