#pragma once

#include "jobs/in_place_work.h"
#include "jobs/job_view_model.h"

#include <QRectF>

// What a `JobOverlay` says of its job.
class JobOverlayViewModel : public JobViewModel {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int work MEMBER m_work NOTIFY changed)
    Q_PROPERTY(QString caption READ caption NOTIFY changed)
    Q_PROPERTY(QString progress READ progress NOTIFY problemChanged)
    Q_PROPERTY(QList<QRectF> marks READ marks NOTIFY changed) // in shares of the picture

public:
    QString caption() const;
    QString progress() const;
    QList<QRectF> marks() const;

private:
    int m_work = InPlaceWork::Generate;
};
