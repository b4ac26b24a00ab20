#include "store/unfinished_prompt.h"

UnfinishedPrompt::UnfinishedPrompt(LibraryStore &store)
    : SideFile(QStringLiteral("composer.json"), QStringLiteral("unfinished prompt and its settings"), {})
    , m_store(store)
{
    store.addSideFile(*this);
    // A deleted project may come back with Undo. The prompt stays with the Inbox.
    connect(&store, &LibraryStore::changed, this, [this](const Changes &changes) {
        if (!(changes.tables() & LibraryTable::projects) || !entries || !entries->projectID
            || m_store.tables().projects.record(*entries->projectID))
            return;
        entries->projectID.reset();
        persist();
    });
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
