#pragma once

struct JobSteps;

// Edits of marked areas: the model gets the picture with numbered boxes, and what it makes is laid back into the original, inside
// them only.
void addMarkedEdits(JobSteps &steps);
