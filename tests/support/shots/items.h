#pragma once

#include "app/session.h"

// Items of every kind that a view has to look good with.
enum class SampleItem { landscape, portrait, seeThrough, large, clip, sound, missing };

// Adds one to the Inbox of the open workspace, with its file and thumbnail.
QUuid addItem(Session &session, SampleItem item);
