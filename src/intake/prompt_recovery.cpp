/*
 * Finds prompts in picture files and puts them into the library, in two calls:
 * importedPromptsToRecover() returns what it found and changes no row, and recoverPrompts() writes
 * it. Files are read in shares on m_readers, and what they gave is kept in m_read, so that a later
 * search can skip files that stayed the same. Both calls let other work run while they wait, so
 * whether a picture still lacks its prompt is tested again afterwards.
 */
#include "intake/prompt_recovery.h"

#include "base/task.h"
#include "media/import_metadata.h"

using namespace std::chrono_literals;

// As many pictures as an edit can give prompts without the window standing still.
static constexpr int mostAtOnce = 100;

// Any generation counts, even one whose prompt is empty: such a picture is left alone.
static bool lacksPrompt(const Tables &tables, const Asset *asset)
{
    return isLive(asset, MediaType::image) && asset->importedAt && !tables.generationIndex.first(asset->id);
}

static bool isUsable(const ImportedProvenance &found)
{
    return !found.prompt.trimmed().isEmpty();
}

// Runs on a worker.
QList<PromptRecovery::Picture> PromptRecovery::read(const Folder &workspace, QList<Picture> pictures, const std::stop_token &stop)
{
    for (Picture &picture : pictures) {
        throwIfStopped(stop);
        try {
            const std::optional<FileInfo> file = workspace.info(picture.path);
            // A picture that is skipped here keeps the prompt of its earlier reading, so it is
            // still offered though its file wasn't opened.
            if (!file || file == picture.file)
                continue;
            picture.prompt = ImportMetadata::read(workspace.absolute(picture.path), stop);
            // Set after a reading that succeeded, and to the state from before it: a file that
            // failed is tried again next time, and one that changed during the reading no longer
            // matches.
            picture.file = file;
        } catch (const PeloraError &) {
            // The record names a place outside the workspace.
        }
    }
    return pictures;
}

QCoro::Task<std::optional<PromptRecovery::Prompts>> PromptRecovery::importedPromptsToRecover(
    QList<QUuid> items, std::stop_token stop)
{
    // No value means that this is no time to look; an empty result means that nothing was found.
    if (!m_store.library() || m_store.importing() || m_store.exporting() || m_store.library()->backingUp())
        co_return std::nullopt;
    QList<Picture> pictures;
    for (const QUuid &id : std::as_const(items)) {
        const Asset *asset = m_store.tables().assets.record(id);
        if (!lacksPrompt(m_store.tables(), asset))
            continue;
        pictures.append(m_read.value(id));
        pictures.last().id = id;
        pictures.last().path = asset->localFilePath;
    }
    Prompts prompts;
    if (pictures.isEmpty())
        co_return prompts;
    // Each is read by a process of its own.
    const qsizetype share = pictures.size() / m_readers.maxThreadCount() + 1;
    // With four readers, ten pictures make shares of 10 / 4 + 1 = 3, so 3, 3, 3 and 1. The added
    // one keeps a share from being 0, with which the loop would never advance.
    QList<QFuture<QList<Picture>>> readings;
    for (qsizetype at = 0; at < pictures.size(); at += share)
        readings.append(onWorker([workspace = m_store.library()->workspace(), some = pictures.mid(at, share),
                                     stop] { return read(workspace, some, stop); },
            &m_readers));
    for (const QFuture<QList<Picture>> &reading : std::as_const(readings)) {
        const QList<Picture> found = co_await m_whileAlive(reading);
        for (const Picture &picture : found) {
            m_read.insert(picture.id, picture);
            if (picture.prompt && isUsable(*picture.prompt)
                && lacksPrompt(m_store.tables(), m_store.tables().assets.record(picture.id)))
                prompts.insert(picture.id, *picture.prompt);
        }
    }
    co_return prompts;
}

QCoro::Task<int> PromptRecovery::recoverPrompts(Prompts prompts)
{
    const std::shared_ptr<Library> library = m_store.library();
    if (library)
        library->requireNoBackup();
    if (!library || m_store.importing() || m_store.exporting())
        throw PeloraError(u"Wait for importing or exporting to finish, then try recovering prompts again."_s);
    const auto running = m_store.begin(LibraryStore::Work::Local);
    const Tables &tables = library->tables();
    int recovered = 0;
    auto next = prompts.cbegin();
    while (next != prompts.cend()) {
        try {
            library->edit([&](Edit &edit) {
                // Skipped pictures don't count, so 250 that still need their prompt take edits of
                // 100, 100 and 50. `next` lives outside the edit and carries on where the last one
                // stopped.
                for (int count = 0; count < mostAtOnce && next != prompts.cend(); ++next) {
                    const Asset *asset = tables.assets.record(next.key());
                    if (!lacksPrompt(tables, asset) || !isUsable(*next))
                        continue;
                    edit.insert(Generation(asset->id, *next, asset->createdAt));
                    ++count;
                    ++recovered;
                }
            });
        } catch (const PeloraError &error) {
            qWarning("%s", error.what());
            throw PeloraError(u"The recovered prompts couldn’t be saved. Check that your workspace folder is available and your "
                              "disk has free space, then try again in Workspace Health."_s);
        }
        co_await m_whileAlive(pause(0ms));
    }
    co_return recovered;
}
