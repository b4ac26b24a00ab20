#pragma once

#include "store/library_store.h"

#include <QThreadPool>

#include <stop_token>

// Gives an item its missing file back, from a copy that the user has elsewhere. Its record stays as it is.
class OriginalRelinking {
public:
    explicit OriginalRelinking(LibraryStore &store);
    ~OriginalRelinking(); // ends what still runs

    // Takes only the very file that the item had, and replaces none. The chosen file stays where it is.
    QCoro::Task<> relinkOriginal(QUuid assetID, QString file);

private:
    LibraryStore &m_store;
    std::stop_source m_stop;
    QThreadPool m_worker;
    Lifetime m_whileAlive;
};
