#pragma once

#include "app/app_bus.h"
#include "app/library_view.h"

#include <QUrl>

// Asks the user for files or a folder to import. They go where the window was as it asked.
class ImportPanel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QStringList nameFilters READ nameFilters CONSTANT)

public:
    ImportPanel(Services &services, const LibraryView &library, const AppBus &bus);

    static QStringList nameFilters();
    Q_INVOKABLE void accept(const QList<QUrl> &chosen);

Q_SIGNALS:
    void filesAsked(); // both answered by accept()
    void folderAsked();

private:
    Services &m_services;
    std::optional<QUuid> m_projectID;
};
