#pragma once

#include "library/library.h"
#include "model/critique.h"

#include <QJsonObject>

#include <map>
#include <mutex>

// What an exported file brings along of its item: who it is, and how it was made.
struct PortableHistory {
    // Throws PeloraError. `name` is that of the document's file.
    PortableHistory(const QJsonObject &document, const QString &name);

    QUuid assetID;
    std::optional<Date> createdAt;
    bool favorite = false;
    std::optional<QString> notes;
    std::optional<qint64> rating;
    std::optional<QString> status;
    std::optional<Generation> generation; // with its recipe unless it is an imported one
    QList<QUuid> referenceIDs;            // of that generation
    QList<std::pair<QUuid, RelationshipType>> parents;
    std::optional<SavedAnalysis> analysis;

    void applyTo(Asset &asset) const;                        // an asset that isn't in the library yet
    void insertRows(Edit &edit, const Tables &tables) const; // all that belongs to the asset
};

// Finds the documents of the files of one import, which lie beside them. Workers share it.
class PortableProvenance {
public:
    // Whether there may be a document for this file.
    static bool isPossible(const QString &file);
    // None when no document belongs to the file. Throws PeloraError for one that is damaged, or was written for another file.
    std::optional<PortableHistory> read(const QString &file, const QString &checksum);

private:
    struct Manifest {
        std::pair<Date, qint64> version;          // when the file was changed, and its size
        QMultiHash<QString, QJsonObject> entries; // by the names of the files
    };
    std::optional<QJsonObject> manifestEntry(const QString &folder, const QString &file);

    std::mutex m_mutex; // a document may take hundreds of megabytes while it is parsed, so one at a time
    std::map<QString, Manifest> m_manifests;
};
