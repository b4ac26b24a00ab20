#pragma once

#include "jobs/jobs.h"
#include "markup/marking.h"
#include "shell/media_item.h"
#include "viewer/result_arrivals.h"

// The item that the middle of the window shows full size, with the work on it.
class AssetViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(Jobs *jobs READ jobs CONSTANT)
    Q_PROPERTY(MediaItem item READ item NOTIFY changed) // empty when it is gone
    Q_PROPERTY(bool autoplay READ autoplay NOTIFY changed)
    Q_PROPERTY(double aspect READ aspect NOTIFY changed) // 0 when it isn't known

    // The job that works on the item, if any
    Q_PROPERTY(bool worked READ isWorked NOTIFY changed)
    Q_PROPERTY(QVariant jobID READ jobID NOTIFY changed)
    Q_PROPERTY(int work READ work NOTIFY changed)

    // What the next edit should change
    Q_PROPERTY(Marking *marking READ marking CONSTANT)
    Q_PROPERTY(bool beingMarked READ isBeingMarked NOTIFY marksChanged)
    Q_PROPERTY(QList<QRectF> marks READ marks NOTIFY marksChanged)

    Q_PROPERTY(bool arrived READ hasArrived NOTIFY arrivalChanged) // just now, as the result of a job
    Q_PROPERTY(Arrival arrival READ arrival NOTIFY arrivalChanged)

public:
    AssetViewModel(const Shell &shell, Jobs &jobs, Marking &marking, const ResultArrivals &arrivals);

    Jobs *jobs() const { return &m_jobs; }
    const MediaItem &item() const { return m_item; }
    bool autoplay() const;
    double aspect() const { return m_item.aspect(); }

    bool isWorked() const { return m_work.has_value(); }
    QVariant jobID() const { return m_work ? m_work->jobID : QUuid(); }
    int work() const { return m_work ? m_work->kind : InPlaceWork::Generate; }

    Marking *marking() const { return &m_marking; }
    bool isBeingMarked() const { return m_item.isThere() && m_marking.markedItem() == m_item.id; }
    QList<QRectF> marks() const { return areasOf(m_marking.boxes(m_item.id)); }

    bool hasArrived() const;
    Arrival arrival() const { return m_arrivals.arrival().value_or(Arrival()); }

    // Whether marking uses this key, or keeps it from leading away from the picture.
    Q_INVOKABLE bool pressMarking(int key, int modifiers, bool repeated);
    Q_INVOKABLE bool asksFullScreen(int key, int modifiers) const; // whether this key fills the screen with a clip

Q_SIGNALS:
    void changed();
    void marksChanged();
    void arrivalChanged();

private:
    void update();

    const Shell &m_shell;
    Jobs &m_jobs;
    Marking &m_marking;
    const ResultArrivals &m_arrivals;
    MediaItem m_item;
    std::optional<InPlaceJobs::Work> m_work;
};
