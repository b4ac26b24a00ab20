#pragma once

#include "base/lifetime.h"
#include "jobs/jobs.h"
#include "model/shot_angle.h"

// Shows the same scene from several camera angles, side by side on a contact sheet.
class ShotSets {
public:
    ShotSets(const Shell &shell, Payment &payment, Jobs &jobs);

    // The models that can do it: first the one that places the camera by degrees, if the catalog has it.
    QList<ComparisonModel> shotSetModels() const;
    QCoro::Task<> fetchCameraModel(); // never fails: without it there are only models that are told in words

    // What would be ordered. Throws PeloraError with the reason why that isn't possible.
    QList<GenerationRequest> requests(const QUuid &assetID, const QList<ShotAngle> &angles, const ComparisonModel &model) const;
    // Returns the id of the comparison. The same order isn't placed again while it still waits for the keyring: that is
    // Cancelled.
    QCoro::Task<QUuid> enqueueShotSet(QUuid assetID, QList<ShotAngle> angles, ComparisonModel model);

private:
    const Shell &m_shell;
    Payment &m_payment;
    Jobs &m_jobs;
    QList<QStringList> m_waiting; // what was ordered: the picture, the model and the angles
    Lifetime m_whileAlive;
};
