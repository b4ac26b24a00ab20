#pragma once

#include "jobs/job_orders.h"
#include "storyboards/shot_models.h"

class Jobs;
enum class RetryBuys;

// The stills or clips that one button orders: for one shot, or for all that are open.
struct ShotSelection {
    QUuid filmID; // the storyboard's sequence
    ShotPart part;
    std::optional<QUuid> shotID = {};
};

// Turns the shots of a film into paid jobs. An order goes on when its panel closes. Nothing is bought twice: a job that has
// failed or was cancelled is taken up again when it was for the same, and what it has paid for is fetched.
class ShotOrders : public QObject {
    Q_OBJECT

public:
    // Nothing is ordered while a planning is about to replace the shots.
    using IsPlanning = std::function<bool(const QUuid &filmID)>;
    ShotOrders(const Shell &shell, Payment &payment, Jobs &jobs, const IsPlanning &isPlanning);

    ShotModels &models() { return m_models; }
    const ShotModels &models() const { return m_models; }

    // The shots that lack it and have what it is made from. Nothing is being made for them.
    QList<QUuid> openShots(const QUuid &filmID, ShotPart part) const;
    bool isReady(const ShotSelection &shots) const; // whether they can be ordered now
    QString cost(const ShotSelection &shots) const; // who pays, and how much; empty while that can't be told

    // Orders what is ready, and asks first where that is needed. `button` is the title of what was pressed.
    void place(const ShotSelection &shots, const QString &button);
    bool isBeginning(const QUuid &filmID) const { return m_beginning.contains(filmID); } // until the jobs are there
    // Why an order wasn't placed, or a model can't be used; else empty.
    QString problem(const QUuid &filmID) const;
    void dismissProblem(const QUuid &filmID) { setProblem(filmID, {}); } // as the user does something else

Q_SIGNALS:
    void changed(); // also the models and prices; the shots themselves are followed in the library

private:
    struct Item;
    struct Order;

    std::optional<Storyboard> plan(const QUuid &filmID) const; // none while it is in the Trash
    bool isPossible(const Storyboard &plan, const StoryShot &shot, ShotPart part) const;
    QList<StoryShot> chosen(const ShotSelection &shots) const;
    std::optional<FalModel> modelFor(
        const ClipSequence &film, const Storyboard &plan, const StoryShot &shot, ShotPart part) const;
    Item item(const ClipSequence &film, const Storyboard &plan, const StoryShot &shot, ShotPart part) const;
    QList<Item> items(const ShotSelection &shots) const;
    RetryBuys buys(const Item &item) const;
    QList<GenerationRequest> unpaid(const QList<Item> &items) const;

    QCoro::Task<> begin(Order order);
    QCoro::Task<QList<Item>> stopped(Order order);
    bool asksToBuyAgain(const Order &order);
    void buy(const Order &order);
    void followClip(const GenerationRequest &request);
    void setProblem(const QUuid &filmID, const QString &problem);

    const Shell &m_shell;
    Payment &m_payment;
    Jobs &m_jobs;
    const IsPlanning m_isPlanning;
    ShotModels m_models{m_shell, m_payment};
    // The plan that was asked for last, decoded once however many shots a view asks about.
    mutable std::pair<std::optional<QByteArray>, std::optional<Storyboard>> m_plan;
    QSet<QUuid> m_beginning;
    QHash<QUuid, QString> m_problems; // by film
    Lifetime m_whileAlive;
};
