#pragma once

#include "intake/item_copies.h"
#include "intake/media_import.h"

class QMimeData;

// Copy and Paste of items. The system's clipboard gets their files, for other applications, and the items themselves, for this
// one.
class LibraryClipboard : public QObject {
    Q_OBJECT

public:
    LibraryClipboard(LibraryStore &store, MediaImport &import);

    void copyItems(const QList<QUuid> &assetIDs); // without items, the clipboard keeps what it has

    // Copies what a picture shows, for programs that take no files. Nothing happens when it can't be read, or when something
    // else has been copied by the time it is ready.
    QCoro::Task<> copyPicture(QUuid assetID);

    // Brings what the clipboard holds into a project or, without one, the Inbox: copies of items, or else files, or else a
    // picture. Returns at once; the store tells what there is to report.
    void pasteMedia(const std::optional<QUuid> &projectID);

Q_SIGNALS:
    void peloraItemsPasted(const QList<QUuid> &assetIDs); // these copies are in the library now, in the order of their originals

private:
    QList<QUuid> itemsIn(const QByteArray &record) const;
    QCoro::Task<> pasteLibraryItems(QList<QUuid> assetIDs, std::optional<QUuid> projectID);
    QCoro::Task<> pastePicture(QByteArray picture, bool isPng, std::optional<QUuid> projectID);

    LibraryStore &m_store;
    MediaImport &m_import;
    ItemCopies m_copies{m_store};
    std::stop_source m_copying; // the newest picture
    Lifetime m_whileAlive;
};
