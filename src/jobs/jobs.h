#pragma once

#include "jobs/in_place_jobs.h"
#include "jobs/job_clock.h"
#include "jobs/job_offers.h"
#include "jobs/job_orders.h"
#include "jobs/job_queue.h"
#include "jobs/job_steps.h"
#include "shell/part.h"
#include "ui/choice.h"

#include <QtQml/qqmlregistration.h>

// Generations, from the request to the result in the library.
class Jobs : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    Jobs(const Shell &shell, Payment &payment);

    JobOrders &orders() { return m_orders; } // makes jobs
    JobQueue &queue() { return m_queue; }    // runs, cancels and retries them
    JobSteps &steps() { return m_steps; }    // what other features do on their way

    const InPlaceJobs &inPlace() const { return m_inPlace; }
    const JobOffers &offers() const { return m_offers; } // what the user can still do about them
    QList<Choice> choices(const QUuid &jobID);           // the same, to be chosen

    // For their cards
    const Shell &shell() const { return m_shell; }
    const JobClock &clock() const { return m_clock; }

private:
    void showNewJobs();

    const Shell &m_shell;
    Payment &m_payment;
    JobClock m_clock;
    InPlaceJobs m_inPlace{m_shell};
    JobOffers m_offers{m_shell.store};
    JobSteps m_steps;
    JobQueue m_queue{m_shell, m_payment, m_steps};
    JobOrders m_orders{m_shell, m_payment, m_queue};
    int m_activeJobs = 0;
};
