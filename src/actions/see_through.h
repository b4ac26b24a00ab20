#pragma once

#include "jobs/job_steps.h"

// Makes the result of a cut-out see-through where its model has only shown what it found: by the mask that came along, from the
// original. Other jobs pass.
QCoro::Task<JobResult> seeThrough(JobRun run, JobResult result);
