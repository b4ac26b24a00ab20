#pragma once

#include "store/library_store.h"

#include <QThreadPool>

#include <stop_token>

// Makes items that are whole copies of others: with files of their own, but the same marks, notes, lineage and history. What the
// originals cost isn't counted again.
class ItemCopies : public QObject {
    Q_OBJECT

public:
    explicit ItemCopies(LibraryStore &store);
    ~ItemCopies() override; // ends what still runs

    bool canCopy(const QList<QUuid> &assetIDs) const; // whether these are items, and all outside the Trash
    // Copies items into a project or, without one, the Inbox, as one step of Undo. All or none, whatever fails or ends the
    // process. Ends with the ids of the copies, in the order of their originals.
    QCoro::Task<QList<QUuid>> copyItems(QList<QUuid> assetIDs, std::optional<QUuid> projectID);

private:
    void requireReady(const QList<QUuid> &assetIDs, const std::optional<QUuid> &projectID) const;

    LibraryStore &m_store;
    std::stop_source m_stop;
    QThreadPool m_copiers;
    Lifetime m_whileAlive;
};
