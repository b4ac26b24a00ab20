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
    }
    ~PromptRecovery() { m_stop.request_stop(); }

    using Prompts = QHash<QUuid, ImportedProvenance>; // by the pictures' ids

    // Reads the files of all imported pictures without a prompt. What can't be read is left out, and during imports, exports and
    // backups that is everything.
    QCoro::Task<Prompts> importedPromptsToRecover();
    // Gives the pictures their prompts, and returns how many got one: some may have gone or got one since.
    int recoverPrompts(const Prompts &prompts);

private:
    LibraryStore &m_store;
    std::stop_source m_stop;
    QThreadPool m_reader;
};
