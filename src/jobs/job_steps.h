#pragma once

#include "intake/new_media.h"
#include "model/remote_job.h"
#include "model/request.h"

#include <stop_token>

// One run of a job.
struct JobRun {
    std::shared_ptr<Library> library; // the job's own: write nowhere else
    QUuid jobID;
    GenerationRequest request; // as it was queued
    std::stop_token stop;
};

// What goes to the provider.
struct JobInput {
    GenerationRequest request;
    QList<ReferenceInput> references; // one for each of request.referenceIDs
    QList<WorkFile> files = {};       // that a step has made: they last until they are sent
};

// What goes into the library.
struct JobResult {
    struct Output {
        GeneratedOutput delivered;
        NewMedia media; // give it another stem, or make another in its place; never write into its file
    };
    QList<Output> outputs;    // at least one must stay; those that do share the cost
    QStringList notices = {}; // for the user, once they are saved
};

// The three places where other features take part in a job. Every step sees every job, and passes on what isn't its business.
// What the first two throw fails the job; a paid result is kept then, and Retry comes here again.
struct JobSteps {
    // Not for a job that goes on with its remote job. Who pays, and under which id, must stay.
    std::vector<std::function<QCoro::Task<JobInput>(JobRun, JobInput)>> beforeSending;
    // Not for a job with `saveOriginal`.
    std::vector<std::function<QCoro::Task<JobResult>(JobRun, JobResult)>> beforeSaving;
    // Gets the new assets in the order of the outputs, when the job is completed; not those that go into the Trash. It must not
    // throw. The next job doesn't wait for it. If the application ends meanwhile, the next opening of the workspace calls it once
    // more: what it has done by then must not be done again.
    std::vector<std::function<QCoro::Task<>(JobRun, QList<QUuid> assetIDs)>> afterSaving;
};
