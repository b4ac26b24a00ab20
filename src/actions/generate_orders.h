#pragma once

#include "actions/generate_choices.h"
#include "base/lifetime.h"
#include "jobs/job_orders.h"

#include <QObject>

#include <functional>
#include <set>

class Jobs;
class Marking;

// What the user has pressed the button of a panel for.
struct GenerateOrder {
    GenerateKind kind;
    QUuid itemID;
    GenerationRequest request;
    OrderTerms terms;
    QString text; // as it stood in the panel
};

// Orders what models make of one item. An order goes on when its panel closes while it waits, for the keyring or for the frame of
// a clip, and nobody can place it a second time meanwhile.
class GenerateOrders : public QObject {
    Q_OBJECT

public:
    using LastFrame = std::function<QCoro::Task<QUuid>(const QUuid &clipID)>;
    GenerateOrders(const Shell &shell, Jobs &jobs, Marking &marking, PanelDrafts &drafts, const LastFrame &lastFrame);

    OrderTerms terms(const GenerationRequest &request) const;
    bool isWaiting(GenerateKind kind, const QUuid &itemID) const { return m_waiting.contains({kind, itemID}); }
    // Throws PeloraError, and has ordered nothing then. What was marked and written for it goes from the panel.
    QCoro::Task<> place(GenerateOrder order);

Q_SIGNALS:
    void waitingChanged();
    void placed(const GenerateOrder &order);

private:
    QCoro::Task<GenerationRequest> continued(GenerateOrder order);
    void forget(const GenerateOrder &order);

    const Shell &m_shell;
    Jobs &m_jobs;
    Marking &m_marking;
    PanelDrafts &m_drafts;
    const LastFrame m_lastFrame;
    std::set<std::pair<GenerateKind, QUuid>> m_waiting;
    Lifetime m_whileAlive;
};
