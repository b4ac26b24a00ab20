#pragma once

#include "intake/prompt_recovery.h"

// What a check of the open workspace has found. A later change shows only in the next report.
struct WorkspaceHealthReport {
    struct Item {
        QUuid id;
        QString name;
        QString path; // below the workspace
        bool inTrash = false;
    };
    // One kind of what is kept beside the library.
    struct SavedInfo {
        QString id;
        QString title;
        qsizetype count = 0;     // how much of it the application holds now
        QString issue;           // in words for the user; empty when all is well
        bool unreadable = false; // file and copy are damaged, so only startAnew() helps
    };

    QString workspace; // the name of its folder
    qsizetype itemCount = 0;
    qsizetype liveCount = 0; // without the Trash
    QList<Item> missingFiles;
    QStringList withoutPrompts; // names of live items
    qsizetype withoutDetails = 0;
    PromptRecovery::Prompts recoverablePrompts;
    QList<SavedInfo> savedInfo;
    qsizetype recoverableResults = 0; // that were downloaded and wait to be saved
    qsizetype cleanupCount = 0;       // files that the Trash has left behind, and that can go
    QString cleanupIssue;
    bool promptScanDeferred = false; // an import, export or backup was running

    int attentionCount() const; // how many of the five areas need the user
};

// Looks after the open workspace: finds what is missing, damaged or unsaved in it, and mends that.
class WorkspaceHealth : public QObject {
    Q_OBJECT

public:
    explicit WorkspaceHealth(LibraryStore &store);
    ~WorkspaceHealth() override;

    // Ends with nothing when no workspace is open, another one comes meanwhile, or cancel() is called. Throws DiskGone.
    QCoro::Task<std::optional<WorkspaceHealthReport>> workspaceHealthReport();
    void cancel(); // nobody waits for a report any more, nor for the next one

    bool canRetryMetadataSave() const; // whether something waits to be saved that could be
    // Saves what waits, and ends when that is on the disk, or has failed. Returns whether nothing waits any more.
    QCoro::Task<bool> retryMetadataSave();
    // Sets the damaged files aside, and begins new ones. Throws PeloraError when these can't be saved.
    QCoro::Task<> startAnew(QString savedInfoID);

    bool canRetryFileCleanup(const WorkspaceHealthReport &report) const;
    QCoro::Task<> retryPendingPurge(); // throws PeloraError when files are left

    QCoro::Task<int> recoverPrompts(PromptRecovery::Prompts prompts); // how many items got theirs

Q_SIGNALS:
    void changed(); // what can be saved again may have changed

private:
    struct Check;
    using Run = std::shared_ptr<Check>;
    template<class Function>
    QCoro::Task<std::invoke_result_t<Function>> look(Run check, Function function);
    QCoro::Task<> requireDisk(Run check);
    QCoro::Task<QList<QUuid>> withoutOriginal(Run check, QList<QUuid> items);
    QCoro::Task<> checkItems(Run check);
    QCoro::Task<> checkFiles(Run check);
    QCoro::Task<> checkSavedInfo(Run check);

    LibraryStore &m_store;
    PromptRecovery m_prompts{m_store};
    std::stop_source m_stop;
    QThreadPool m_workers;
    Lifetime m_whileAlive;
};
