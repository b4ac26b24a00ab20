#pragma once

#include "library/library_tables.h"
#include "model/request.h"
#include "model/storyboard.h"

struct FalModel;
struct Shell;

// The saved references that the text of a still mentions.
Rows<SavedReference> stillReferences(
    const Tables &tables, const ClipSequence &film, const Storyboard &plan, const StoryShot &shot);

// What the still and the clip of a shot are ordered by. Credits pay only for a clip whose length is named.
// Throws PeloraError when a reference can't be attached.
GenerationRequest stillRequest(const Shell &shell, const ClipSequence &film, const Storyboard &plan, const StoryShot &shot,
    const FalModel &model, bool creditsPay);
GenerationRequest clipRequest(
    const Asset &still, const Storyboard &plan, const StoryShot &shot, const FalModel &model, bool creditsPay);
