#pragma once

#include "jobs/generation_presentation.h"
#include "jobs/job_view_model.h"
#include "shell/media_item.h"

// The job that the middle of the window shows at full size.
class GenerationFullViewModel : public JobViewModel {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool there READ isThere NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString outputLabel READ outputLabel NOTIFY changed) // "Output 2", if there are several
    // What it works on, as long as that can be seen; empty when the job makes something new.
    Q_PROPERTY(MediaItem source READ source NOTIFY changed)
    Q_PROPERTY(int work READ work NOTIFY changed)
    Q_PROPERTY(double aspect READ aspect NOTIFY changed)

    Q_PROPERTY(bool working READ isWorking NOTIFY changed) // until its result can take its place

public:
    void setJobs(Jobs *jobs) override;

    bool isThere() const { return job(); }
    QString title() const;
    QString outputLabel() const;
    MediaItem source() const;
    int work() const { return presentation().kind; }
    double aspect() const;
    bool isWorking() const;

protected:
    void follow(const Changes &changes) override;

private:
    void followMode();
    GenerationPresentation presentation() const; // a sound hides what it is made for
};
