#include "intake/prompt_recovery.h"

#include "base/task.h"
#include "media/import_metadata.h"

#include <QPointer>

static bool lacksPrompt(const Tables &tables, const Asset *asset)
{
    return isLive(asset, MediaType::image) && asset->importedAt && !tables.generationIndex.first(asset->id);
}

static bool isUsable(const ImportedProvenance &found)
{
    return !found.prompt.trimmed().isEmpty();
}

static PromptRecovery::Prompts promptsIn(
    const Folder &workspace, const QList<std::pair<QUuid, QString>> &files, const std::stop_token &stop)
{
    PromptRecovery::Prompts prompts;
    for (const auto &[id, file] : files) {
        throwIfStopped(stop);
        try {
            if (const auto found = ImportMetadata::read(workspace.absolute(file), stop); found && isUsable(*found))
                prompts.insert(id, *found);
        } catch (const PeloraError &) {
            // The record names a place outside the workspace.
        }
    }
    return prompts;
}

QCoro::Task<PromptRecovery::Prompts> PromptRecovery::importedPromptsToRecover()
{
    const QPointer<LibraryStore> store(&m_store);
    const std::shared_ptr<Library> library = store->library();
    if (!library || store->importing() || store->exporting() || library->backingUp())
        co_return Prompts();
    const Tables &tables = library->tables();
    QList<std::pair<QUuid, QString>> files;
    for (const Asset *asset : tables.assets.rows()) {
        if (lacksPrompt(tables, asset))
            files.emplaceBack(asset->id, asset->localFilePath);
    }
    const QFuture<Prompts> reading =
        onWorker([=, stop = m_stop.get_token()] { return promptsIn(library->workspace(), files, stop); }, &m_reader);
    Prompts prompts = co_await reading;
    if (!store || store->library() != library)
        co_return Prompts();
    prompts.removeIf([&](Prompts::iterator found) { return !lacksPrompt(tables, tables.assets.record(found.key())); });
    co_return prompts;
}

int PromptRecovery::recoverPrompts(const Prompts &prompts)
{
    const std::shared_ptr<Library> &library = m_store.library();
    if (library)
        library->requireNoBackup();
    if (!library || m_store.importing() || m_store.exporting())
        throw PeloraError(u"Wait for importing or exporting to finish, then try recovering prompts again."_s);
    const Tables &tables = library->tables();
    int recovered = 0;
    try {
        library->edit([&](Edit &edit) {
            for (auto found = prompts.begin(); found != prompts.end(); ++found) {
                const Asset *asset = tables.assets.record(found.key());
                if (!lacksPrompt(tables, asset) || !isUsable(*found))
                    continue;
                edit.insert(Generation(asset->id, *found, asset->createdAt));
                ++recovered;
            }
        });
    } catch (const PeloraError &error) {
        qWarning("%s", error.what());
        throw PeloraError(u"The recovered prompts couldn’t be saved. Check that your workspace folder is available and your disk "
                          "has free space, then try again in Workspace Health."_s);
    }
    return recovered;
}
