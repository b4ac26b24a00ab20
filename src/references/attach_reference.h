#pragma once

#include "model/request.h"

struct SavedReference;
struct Shell;

// Adds the images of a saved reference to a request, under a name that is still free there. A prompt can mention them by it, and
// it is returned. Throws PeloraError, which leaves the request as it was.
QString attachReference(const Shell &shell, const SavedReference &reference, GenerationRequest &request);
