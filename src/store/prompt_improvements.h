#pragma once

#include "model/request.h"

class LibraryStore;
struct Generation;

// The paid rewrites that led to a generation's prompt, oldest first. `stored` are those that its details tell of. Where they lack
// a cost, the rewrites are found among the charges between this prompt and the one that was sent before it.
QList<PromptImprovement> improvements(
    const LibraryStore &store, const Generation &generation, const QList<PromptImprovement> &stored);
