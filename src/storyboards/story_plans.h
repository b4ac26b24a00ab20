#pragma once

#include "base/lifetime.h"
#include "model/storyboard.h"

#include <QHash>
#include <QObject>
#include <QSet>

#include <functional>

class Assistant;
class Payment;
struct AssistantQuestion;
struct AssistantReply;
struct Shell;

// Has the language model divide scripts into the shots of films. A planning belongs to no view: it goes on when the one that
// began it closes, and is paid once.
class StoryPlans : public QObject {
    Q_OBJECT

public:
    StoryPlans(const Shell &shell, Payment &payment, Assistant &assistant);

    struct Plan {
        QString title; // may be empty
        QList<StoryShot> shots;
        std::optional<QString> costText; // what the answer has cost
    };
    // Puts the shots into a storyboard. If that can't be done, it throws PeloraError, or returns false when the user has been
    // told. It may run when the view that asked is gone.
    using Use = std::function<bool(const Plan &plan)>;

    // Divides the script of a film into so many shots. The film also tells their look, their shape, and which references are
    // meant where several have the same name. `owner` is the storyboard that gets new shots, or the project that gets a new
    // storyboard (a null id for the Inbox). While one of its plannings runs, this does nothing.
    // A new storyboard may have a title already. It is made also when the application ends meanwhile, after the next start.
    // Throws PeloraError. A plan that couldn't be used is there at once, unpaid, when the same is asked again.
    QCoro::Task<> planShots(QUuid owner, Storyboard film, qint64 count, std::optional<QUuid> projectID, Use use,
        std::optional<QString> newTitle = {});
    bool isPlanning(const QUuid &owner) const { return m_planning.contains(owner); }

    // Makes the storyboard that was planned, under its title or else that of the plan, and tells the user, also where it is
    // unless the window goes there.
    QUuid createPlanned(
        Storyboard film, const QString &title, const std::optional<QUuid> &projectID, const Plan &plan, bool isShown);
    // One step of Undo. Without a title the storyboard gets a number. Returns its id; throws PeloraError.
    QUuid createStoryboard(const Storyboard &film, const QString &title, const std::optional<QUuid> &projectID);

    QString priceText() const; // of a planning; empty while nobody can pay

Q_SIGNALS:
    void changed(); // a planning has begun or ended, or the price is another

private:
    bool useLate(const AssistantQuestion &question, const AssistantReply &reply);
    QString rulesFor(const Storyboard &film, qint64 count, const std::optional<QUuid> &projectID) const;

    const Shell &m_shell;
    Payment &m_payment;
    Assistant &m_assistant;
    QSet<QUuid> m_planning;
    QHash<std::pair<QString, QString>, Plan> m_unused; // paid, and in no storyboard yet; by the rules and the script
    Lifetime m_whileAlive;
};
