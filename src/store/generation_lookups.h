#pragma once

#include "model/generation_details.h"

class LibraryStore;
struct Generation;

// What a generation's record tells; nothing without one, or while its disk is gone.
GenerationDetails detailsOf(const LibraryStore &store, const Generation *generation);
