#pragma once

#include "library/library_tables.h"

class BillingState;
struct ItemTargets;
struct Shell;

// The items, if all of them are clips outside the Trash.
Rows<Asset> clipsOnly(const Tables &tables, const ItemTargets &items);

// Offers what can be done with clips.
void addClipMenu(const Shell &shell, const BillingState &billing);
