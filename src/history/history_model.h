#pragma once

#include "base/lifetime.h"
#include "history/history_entry.h"
#include "shell/pages.h"
#include "shell/shell.h"
#include "ui/id_list.h"

class BillingState;

// The jobs that History lists, each as a `HistoryEntry`. It begins when History is opened for the first time.
class HistoryModel : public IdList {
    Q_OBJECT

public:
    HistoryModel(const Shell &shell, const BillingState &billing, const JobOffers &offers);

    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override { return {{Qt::UserRole, "entry"}}; }

    PageSearch &search() { return m_search; }
    const GenerationJob *job(const QUuid &id) const { return m_shell.store.tables().jobs.record(id); }
    JobFacts facts(const QUuid &id) const;

    void markCopied(const QUuid &id); // null: none
    const QUuid &copied() const { return m_copied; }
    void setDetails(const QUuid &id, const std::optional<QString> &details); // the request in full, while that is shown
    bool showsDetails(const QUuid &id) const { return m_details.contains(id); }

Q_SIGNALS:
    void shownChanged();

private:
    bool isShown() const;
    void open();
    void begin();
    QCoro::Task<> prepare(std::shared_ptr<HistoryJobs> jobs);
    void follow(const Changes &changes);
    void refresh(); // other jobs may pass the search now
    // While History isn't shown, these wait until it is.
    void update(const QUuid &id);
    void updateAll();

    const Shell &m_shell;
    const BillingState &m_billing;
    const JobOffers &m_offers;
    PageSearch m_search{m_shell.store};
    std::shared_ptr<HistoryJobs> m_jobs;
    bool m_isPrepared = false;
    QString m_query; // that is answered
    QUuid m_copied;
    QHash<QUuid, QString> m_details;
    Lifetime m_whileAlive;
};
