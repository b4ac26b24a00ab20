#pragma once

#include "intake/known_files.h"

#include <QThreadPool>

#include <stop_token>

// Brings copies of media files from anywhere into a project or, without one, the Inbox.
class MediaImport : public QObject {
    Q_OBJECT

public:
    explicit MediaImport(LibraryStore &store);
    ~MediaImport() override; // ends what still runs

    // Imports files, and all media files below folders, as one step of Undo. What the library has already is skipped. Returns at
    // once: the store tells how far it is, and in the end what there is to report.
    void importFiles(const QStringList &paths, const std::optional<QUuid> &projectID);

    // These import one file as a step of its own. They return the new asset's id, and throw what goes wrong.
    QCoro::Task<QUuid> importOne(QString path, std::optional<QUuid> projectID);
    QCoro::Task<std::optional<QUuid>> importUnlessDuplicate(QString path, std::optional<QUuid> projectID);
    // Only for pictures. The file of an item outside the Trash is that item, and isn't copied; nor is one that was exported from
    // the library with its history. After a stop nothing comes in.
    QCoro::Task<QUuid> importReference(QString path, std::optional<QUuid> projectID, std::stop_token stop = {});

private:
    struct Incoming;
    struct Run;

    Run *begin(LibraryStore::Work work, const std::optional<QUuid> &projectID);
    void end(Run *run);
    QCoro::Task<> importAll(QStringList paths, Run *run);
    QCoro::Task<std::optional<QUuid>> importSingle(
        QString path, std::optional<QUuid> projectID, bool skipKnown, std::stop_token stop = {});

    static std::exception_ptr errorOf(const Run &run, const Incoming &incoming);
    static void fail(Run &run, const Incoming &incoming, const std::exception_ptr &error);
    void readAhead(Run &run);
    void read(Run &run, const QString &path, const std::shared_ptr<const KnownFiles::List> &known);
    void showProgress(const Run &run);
    void takeRead(Run &run);
    std::optional<PeloraError> refusalOf(const Run &run, const QUuid &assetID) const;
    void keepCosts(const Run &run);
    QCoro::Task<QList<QUuid>> enter(const Run &run);
    void finishEntering(Run &run, std::exception_ptr error);
    static void remember(const Run &run);
    void report(const Run &run);

    LibraryStore &m_store;
    KnownFiles m_known;
    std::vector<std::unique_ptr<Run>> m_runs;
    std::stop_source m_stop;
    QThreadPool m_readers;
    QThreadPool m_syncers; // wait for the disk meanwhile
    Lifetime m_whileAlive;
};
