#pragma once

#include "library/library.h"

// How an item was made, as values that go elsewhere: with every large value read, and the request from which it can be made
// again, which its job may be the only one to know.
QList<Generation> generationsOf(const Library &library, const Asset &asset);
