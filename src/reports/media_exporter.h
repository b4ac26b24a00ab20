#pragma once

#include "reports/export_folder.h"
#include "store/library_store.h"

#include <QThreadPool>

// Writes copies of items into a new folder, outside of the workspace.
class MediaExporter : public QObject {
    Q_OBJECT

public:
    explicit MediaExporter(LibraryStore &store);
    ~MediaExporter() override; // ends what still runs

    // Ends with the path of the new folder, in one that the user chose. Whatever else ends the export leaves nothing there.
    QCoro::Task<QString> exportItems(QList<QUuid> assetIDs, QString destination, ExportOptions options);
    void cancel() { m_stop.request_stop(); } // ends the export with Cancelled, as soon as what it wrote is gone
    int completed() const { return m_completed; }

Q_SIGNALS:
    void completedChanged();

private:
    QCoro::Task<QString> write(std::shared_ptr<Library> library, QList<ExportItem> items, ExportOptions options);
    QCoro::Task<QJsonObject> writeItem(std::shared_ptr<Library> library, QUuid assetID, QString name, bool includeProvenance);

    LibraryStore &m_store;
    std::stop_source m_stop;
    int m_completed = 0; // how many items are written
    std::unique_ptr<ExportFolder> m_folder;
    QThreadPool m_writers;
    QThreadPool m_tidier;
    Lifetime m_whileAlive;
};
