#pragma once

#include "gallery/saved_card.h"
#include "model/collections.h"

class Library;

SavedCard sequenceCard(const Library &library, const ClipSequence &sequence);
