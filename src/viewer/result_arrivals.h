#pragma once

#include "jobs/in_place_jobs.h"
#include "media/thumbnail_loader.h"
#include "store/workspace_state.h"

#include <QTimer>
#include <QtQml/qqmlregistration.h>

class ComposerState;
class Jobs;
class Marking;
struct GenerationJob;
struct GenerationPresentation;
struct Shell;

// A picture that has just come into the place where the user waited for it, with what a note says of it.
struct Arrival {
    Q_GADGET
    QML_VALUE_TYPE(arrival)
    Q_PROPERTY(QString caption MEMBER caption)
    Q_PROPERTY(QString figure MEMBER figure)
    Q_PROPERTY(QString detail MEMBER detail)
    Q_PROPERTY(bool leaving MEMBER leaving) // it fades

public:
    QUuid id;
    QString caption;
    QString figure; // empty when there is no note
    QString detail;
    bool leaving = false;
    bool operator==(const Arrival &) const = default;

    // What became of a picture; `source` is null when it was made anew.
    static Arrival of(const Asset &result, const Asset *source, InPlaceWork::Kind kind);
};

// Shows results where the user waits for them at full size: over the item that a job works on, or in the place of the job.
// Whoever has gone elsewhere meanwhile, or has marked areas of the item for the next edit, isn't disturbed.
class ResultArrivals : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    // Where the window shows a picture at full size, in pixels, and how many of them are a point
    Q_PROPERTY(QSize room MEMBER m_room NOTIFY roomChanged)
    Q_PROPERTY(qreal scale MEMBER m_scale NOTIFY roomChanged)

public:
    ResultArrivals(const Shell &shell, Jobs &jobs, const Marking &marking, ComposerState &composer);

    const std::optional<Arrival> &arrival() const { return m_arrival; }
    // The job that works on an item, until its result can be shown there.
    std::optional<InPlaceJobs::Work> workOn(const QUuid &assetID) const;
    std::chrono::milliseconds noteTime{5500};

Q_SIGNALS:
    void arrivalChanged();
    void workChanged();
    void roomChanged();
    // A result takes the place of this picture, or else of the backdrop with this seed and shape.
    void revealing(const QUrl &picture, int seed, double aspect);

private:
    // The job whose result the user waits for over an item.
    struct Awaited {
        QUuid source;
        InPlaceJobs::Work work;
    };
    struct Failure {
        QUuid jobID;
        QString text;
    };
    void follow();
    void showResult();
    void showClips();
    void showGenerationResult();
    void reportFailure(const GenerationJob &job, InPlaceWork::Kind kind);
    void followFailure();
    bool shows(const QUuid &assetID) const;
    void whenReady(const Asset &result, const std::function<void(const Asset &result)> &show);
    void arrive(const std::optional<Arrival> &arrival);
    void fade();

    const Shell &m_shell;
    Jobs &m_jobs;
    const Marking &m_marking;
    ComposerState &m_composer;
    QSize m_room{1280, 720};
    qreal m_scale = 1;
    std::optional<Awaited> m_awaited;
    std::optional<Awaited> m_coming;             // it has finished, and its result is being decoded
    QHash<QUuid, QUuid> m_clips;                 // that are getting the sound of a job, by that job
    std::pair<WorkspaceMode, QString> m_watched; // the output that is shown, with the status of its job
    ThumbnailLoader::Request m_preparing;        // the picture of the next result
    std::optional<Failure> m_failure;            // while the prompt bar tells of it
    std::optional<Arrival> m_arrival;
    QTimer m_fading;
};
