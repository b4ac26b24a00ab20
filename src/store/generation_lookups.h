#pragma once

#include "model/generation_details.h"

class FalCatalog;
class LibraryStore;
struct Asset;
struct Generation;

// What a generation's record tells; nothing without one, or while its disk is gone.
GenerationDetails detailsOf(const LibraryStore &store, const Generation *generation);

// The name of the model that made an item, or else where the item is from.
QString sourceOf(const Asset &asset, const Generation *generation, const FalCatalog &catalog);
