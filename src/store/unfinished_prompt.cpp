/*
 * Keeps what is being written in the composer in a side file of the workspace. `keepComposer`
 * takes each new state and hands it to `persist`; on opening, the function from `reader` decodes
 * the file and `load` takes over its result. Failures to save pass through a filter before they
 * reach the store.
 */
#include "store/unfinished_prompt.h"

static const auto fileName = u"composer.json"_s;

UnfinishedPrompt::UnfinishedPrompt(LibraryStore &store)
    : SideFile({.file = fileName,
        .id = u"draft"_s,
        .title = u"Unfinished prompt"_s,
        .subject = u"unfinished prompt and its settings"_s,
        .noWorkspace = {}})
    , m_store(store)
{
    store.addSideFile(*this);
    // A deleted project may come back with Undo. The prompt stays with the Inbox.
    connect(&store, &LibraryStore::changed, this, [this](const Changes &changes) {
        // Goes on only if projects changed and the prompt names one that no longer has a record.
        if (!(changes.tables() & LibraryTable::projects) || !entries || !entries->projectID
            || m_store.tables().projects.record(*entries->projectID))
            return;
        entries->projectID.reset();
        persist();
    });
    // While the disk is full every change of the text fails, and nobody could write on between the messages.
    disconnect(this, &SideFileOwner::failed, &store, &LibraryStore::failed);
    connect(this, &SideFileOwner::failed, &store, [this, &store](const QString &message) {
        // Only the first failure of a row is told. Fail, fail, saved, fail gives two messages,
        // since the handler below clears `m_told` once there is no issue.
        if (!std::exchange(m_told, true))
            Q_EMIT store.failed(message);
    });
    connect(this, &SideFileOwner::changed, &store, [this] { m_told = m_told && !issue().isEmpty(); });
}

void UnfinishedPrompt::keepComposer(const SavedComposer &composer)
{
    if (!m_store.library())
        return;
    entries = composer;
    persist();
}

static SavedComposer composerFrom(const QByteArray &text)
{
    const auto composer = decodeJson<SavedComposer>(text);
    // The result is dropped: a request that can't be decoded must fail here, with the whole
    // prompt, and not later when it is used.
    decodeJson<GenerationRequest>(composer.request);
    return composer;
}

UnfinishedPrompt::Reader UnfinishedPrompt::reader() const
{
    // Captures nothing, so it doesn't depend on this object.
    return [](const std::optional<Folder> &workspace) {
        Contents contents{{workspace}};
        try {
            if (workspace) {
                const QByteArray text = workspace->read(u".pelora/"_s + fileName);
                contents.entries = composerFrom(text);
                // Set after decoding, so text that can't be decoded never counts as known.
                contents.state.known = contentsOf(text);
            }
        } catch (const PeloraError &) {
        }
        return contents;
    };
}

void UnfinishedPrompt::load(const Contents &contents)
{
    // Comes first, while `entries` still holds the prompt that is about to be replaced.
    if (!pendingWrite() && !changedElsewhere()) // else it can't be kept, or the user has agreed to lose it
        beforeLeaving();
    SideFile::load(contents);
}

DecodeSideFile UnfinishedPrompt::decoder() const
{
    return composerFrom;
}

UnfinishedPrompt::Inspection UnfinishedPrompt::inspection() const
{
    // The message below is only for a write that is pending without an issue; it needs no look at
    // the folder.
    if (!issue().isEmpty() || !pendingWrite())
        return SideFile::inspection();
    return [](const Folder &) { return u"Your unfinished prompt and its settings haven’t been saved yet."_s; };
}
