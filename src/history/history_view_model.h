#pragma once

#include "history/history_model.h"
#include "ui/choice.h"
#include "ui/view_model.h"

class GalleryModel;
class Jobs;

// Every generation of the library, whatever became of it, and what can be done with it.
class HistoryViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QAbstractItemModel *jobs READ jobs CONSTANT) // HistoryEntry
    // What it says where there are none to show; empty while there are
    Q_PROPERTY(QString emptyTitle READ emptyTitle NOTIFY changed)
    Q_PROPERTY(QString emptyMessage READ emptyMessage NOTIFY changed)
    Q_PROPERTY(bool searching READ isSearching NOTIFY changed) // the search has left out what there is

public:
    HistoryViewModel(const Shell &shell, const BillingState &billing, Jobs &jobs, const GalleryModel &gallery);

    QAbstractItemModel *jobs() { return &m_jobs; }
    PageSearch &search() { return m_jobs.search(); }
    QString emptyTitle() const;
    QString emptyMessage() const;
    bool isSearching() const;

    Q_INVOKABLE void openOutput(const QUuid &assetID);
    Q_INVOKABLE void openComparison(const QUuid &jobID);
    Q_INVOKABLE void copyPrompt(const QUuid &jobID);
    Q_INVOKABLE void toggleDetails(const QUuid &jobID);
    Q_INVOKABLE void cancel(const QUuid &jobID);
    Q_INVOKABLE void retry(const QUuid &jobID);
    Q_INVOKABLE void saveRawResult(const QUuid &jobID);
    Q_INVOKABLE QList<Choice> menu(const QUuid &jobID);

    std::chrono::milliseconds copiedTime{1500}; // for how long a copy is confirmed

Q_SIGNALS:
    void changed();
    void beganAnew(); // it lists the answers to another search

private:
    const Shell &m_shell;
    Jobs &m_queue;
    const GalleryModel &m_gallery;
    HistoryModel m_jobs;
};
