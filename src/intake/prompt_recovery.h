#pragma once

#include "model/imported_provenance.h"
#include "store/library_store.h"

#include <QThreadPool>

#include <stop_token>

// Prompts that stand in the files of imported pictures, but not in the library.
class PromptRecovery {
public:
    explicit PromptRecovery(LibraryStore &store)
        : m_store(store)
    {
        m_readers.setMaxThreadCount(4);
    }

    using Prompts = QHash<QUuid, ImportedProvenance>; // by the pictures' ids

    // Reads the files of those items that are imported pictures without a prompt, but none that it has read before and that is
    // still the same. What can't be read is left out. None during imports, exports and backups. After a stop it throws Cancelled.
    QCoro::Task<std::optional<Prompts>> importedPromptsToRecover(QList<QUuid> items, std::stop_token stop = {});
    void forget() { m_read.clear(); } // what it has read: that may be much
    // Gives the pictures their prompts, and returns how many got one: some may have gone or got one since.
    QCoro::Task<int> recoverPrompts(Prompts prompts);

private:
    struct Picture {
        QUuid id;
        QString path;
        std::optional<FileInfo> file; // as it was when it was read
        std::optional<ImportedProvenance> prompt;
    };
    static QList<Picture> read(const Folder &workspace, QList<Picture> pictures, const std::stop_token &stop);

    LibraryStore &m_store;
    QHash<QUuid, Picture> m_read;
    QThreadPool m_readers;
    Lifetime m_whileAlive;
};
