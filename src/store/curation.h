#pragma once

#include "store/library_store.h"

// Favourites, ratings, notes, statuses and the Trash. Each call is one step of Undo. Items that are gone are left out.
class Curation : public QObject {
    Q_OBJECT

public:
    explicit Curation(LibraryStore &store)
        : m_store(store)
    {
    }

    void toggleFavorite(const QUuid &assetID);
    QCoro::Task<> setRating(QList<QUuid> assetIDs, qint64 rating); // 0 takes the rating away; each item is a step of Undo
    // The open library is meant, unless the notes were typed in one that the window has left.
    void setNotes(const QUuid &assetID, const std::optional<QString> &notes, Library *library = nullptr);
    QCoro::Task<> setStatus(QList<QUuid> assetIDs, AssetStatus status); // leaves out items in the Trash

    QCoro::Task<> trash(QList<QUuid> assetIDs);

    // How many saved references, and contact sheets outside the Trash, list any of the items; none if no one does.
    struct Holders {
        int references = 0;
        int sheets = 0;
    };
    std::optional<Holders> holders(const QList<QUuid> &assetIDs) const;
    // Restores the items, or, when something holds them, leaves the question to the window whether they return there too.
    QCoro::Task<> askRestore(QList<QUuid> assetIDs);
    const QList<QUuid> &restoreQuestion() const { return m_restoreQuestion; }
    void setRestoreQuestion(const QList<QUuid> &assetIDs);
    enum class RestoreTo { gallery, everywhere };
    QCoro::Task<> restore(QList<QUuid> assetIDs, RestoreTo where);

Q_SIGNALS:
    void restoreQuestionChanged();

private:
    Rows<Asset> assets(const QList<QUuid> &ids) const;
    QCoro::Task<> editMany(UndoStep step, std::function<void(Edit &)> change);

    LibraryStore &m_store;
    QList<QUuid> m_restoreQuestion;
};
