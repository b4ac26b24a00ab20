#pragma once

#include "store/library_store.h"

#include <QThreadPool>

#include <stop_token>

struct Transfer;

// Copies items into the Inbox of another workspace, with all that they were made from.
class CopyToWorkspace {
public:
    explicit CopyToWorkspace(LibraryStore &store);
    ~CopyToWorkspace(); // ends what still runs

    // Ends with the number of copies when they would survive a power failure. Items that are there already don't count. All or
    // none, whatever fails or ends the process.
    QCoro::Task<int> copyToWorkspace(QList<QUuid> assetIDs, QString destination);

private:
    void requireReady() const;

    LibraryStore &m_store;
    std::stop_source m_stop;
    QThreadPool m_copier;
    Lifetime m_whileAlive;
};
