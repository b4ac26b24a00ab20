#pragma once

#include "jobs/job_orders.h"
#include "model/sound_request.h"

class Jobs;
class Payment;

// Orders sounds that belong to an item of the library. Each order counts for what the user saw as the button was pressed, and
// ends once its job is queued; one that throws PeloraError has bought nothing. Whoever calls them is busy meanwhile, so that a
// second press doesn't buy again: the keyring may let everybody wait.
class SoundOrders {
public:
    SoundOrders(const Shell &shell, Payment &payment, Jobs &jobs);

    OrderTerms terms(const GenerationRequest &priced) const;

    // Has a paid tool work on a sound.
    QCoro::Task<> runSoundTool(
        OrderTerms seen, FalModel tool, QUuid soundID, QString prompt, QMap<QString, QString> options = {});
    // Has a model make a sound for a clip, under which it will be laid.
    QCoro::Task<> makeSound(OrderTerms seen, QUuid clipID, FalModel model, QString description, double clipLength,
        QMap<QString, QString> options = {});
    // Any other sound for an item, such as a voice for a clip. It arrives in the item's project.
    QCoro::Task<> order(OrderTerms seen, GenerationRequest request, QUuid itemID);

private:
    const Shell &m_shell;
    Payment &m_payment;
    Jobs &m_jobs;
    Lifetime m_whileAlive;
};
