#pragma once

#include "store/library_store.h"

// What the user writes about a saved reference, until it is saved.
struct SavedReferenceDraft {
    std::optional<QUuid> referenceID; // the reference that is changed; none for a new one
    QString name;
    QString kind = kinds().first();
    std::optional<QUuid> projectID; // none: every project can use it
    QList<QUuid> assetIDs;          // in the order in which models get them
    QString notes;
    QString subject; // what the images show, which the model is told
    bool operator==(const SavedReferenceDraft &) const = default;

    static const QStringList &kinds();
};

// Images of the library under a name, which prompts call up again and again. Each change is one step of Undo, and throws
// PeloraError when it is refused. An image in the Trash stays in its references, but is left out until it is restored.
class SavedReferences : public QObject {
    Q_OBJECT

public:
    explicit SavedReferences(LibraryStore &store)
        : m_store(store)
    {
    }

    static constexpr int mostImages = 8;

    QList<QUuid> liveImages(const SavedReference &reference) const;    // without those in the Trash
    Rows<SavedReference> including(const QUuid &assetID) const;        // in the order of menus
    const SavedReference *holding(const QList<QUuid> &assetIDs) const; // the one with exactly these images, or null
    // Those that can still take the images, sorted by name: global ones, and those of the project.
    Rows<SavedReference> open(const QList<QUuid> &assetIDs, const std::optional<QUuid> &projectID) const;
    static void sortForMenu(Rows<SavedReference> &references); // those of projects first, each group by name
    // Those with an image that isn't in the Trash, in the order of menus.
    struct Usable {
        QUuid id;
        std::optional<QUuid> projectID;
        QString handle; // the @name
        QString kind;
        QList<QUuid> images;
    };
    const std::vector<Usable> &usable() const;

    // What references and contact sheets lose when these items go to the Trash; empty when none uses them.
    QString usesNote(const QList<QUuid> &assetIDs) const;

    // The draft that the window's editor works on, or none.
    const std::optional<SavedReferenceDraft> &draft() const { return m_draft; }
    void setDraft(const std::optional<SavedReferenceDraft> &draft);
    void editReference(const SavedReference &reference);

    void saveReference(const SavedReferenceDraft &draft);
    void addImages(const QList<QUuid> &assetIDs, const QUuid &referenceID);
    void moveReference(const QUuid &referenceID, const std::optional<QUuid> &projectID);
    void removeSavedReference(const QUuid &referenceID);
    // Part of an edit that takes the items away. A reference without any left goes as well.
    static void forget(Edit &edit, const Tables &tables, const QSet<QUuid> &assetIDs);

Q_SIGNALS:
    void draftChanged();

private:
    const SavedReference &required(const QUuid &referenceID) const;
    SavedReference checked(const SavedReferenceDraft &draft) const; // the record to store

    LibraryStore &m_store;
    std::optional<SavedReferenceDraft> m_draft;
    mutable std::vector<Usable> m_usable;
    mutable std::optional<quint64> m_usableAt; // the revision of the library that it is of
};
