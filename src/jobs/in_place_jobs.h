#pragma once

#include "jobs/generation_presentation.h"
#include "shell/shell.h"

#include <QHash>
#include <QObject>

// Which queued or running job works on an item of the library, for views that show it over the item. The requests of active jobs
// are read once.
class InPlaceJobs : public QObject {
    Q_OBJECT

public:
    explicit InPlaceJobs(const Shell &shell);

    struct Work {
        QUuid jobID;
        InPlaceWork::Kind kind = InPlaceWork::Generate;
        bool operator==(const Work &) const = default;
    };
    std::optional<Work> inPlaceWork(const QUuid &assetID) const; // of several jobs the newest counts

Q_SIGNALS:
    void changed();

private:
    void update();
    void add(const GenerationJob &job, const GenerationRequest &request);

    const Shell &m_shell;
    QHash<QUuid, std::optional<GenerationRequest>> m_requests; // by job
    QHash<QUuid, Work> m_work;                                 // by item
};
