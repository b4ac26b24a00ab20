#pragma once

#include "model/generation_job.h"

#include <QHash>

// Since when each job is under way. A retry begins the count anew, until the application ends.
class JobClock {
public:
    Date started(const GenerationJob &job) const { return m_starts.value(job.id, job.createdAt); }
    void restart(const QUuid &jobID, Date at) { m_starts.insert(jobID, at); }

private:
    QHash<QUuid, Date> m_starts;
};
