#pragma once

#include "jobs/job_orders.h"
#include "jobs/job_queue.h"
#include "jobs/job_steps.h"
#include "shell/part.h"

#include <QtQml/qqmlregistration.h>

// Generations, from the request to the result in the library.
class Jobs : public QObject {
    Q_OBJECT

public:
    Jobs(const Shell &shell, Payment &payment);

    JobOrders &orders() { return m_orders; } // makes jobs
    JobQueue &queue() { return m_queue; }    // runs, cancels and retries them
    JobSteps &steps() { return m_steps; }    // what other features do on their way

private:
    void showNewJobs();

    const Shell &m_shell;
    Payment &m_payment;
    JobSteps m_steps;
    JobQueue m_queue{m_shell, m_payment, m_steps};
    JobOrders m_orders{m_shell, m_payment, m_queue};
    int m_activeJobs = 0;
};
