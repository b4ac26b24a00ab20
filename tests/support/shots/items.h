#pragma once

#include "app/session.h"

// Items of every kind that a view has to look good with.
enum class SampleItem { landscape, portrait, seeThrough, large, clip, sound, missing };

// Adds one to the Inbox of the open workspace, with its file and thumbnail.
QUuid addItem(Session &session, SampleItem item);

// Has the paid result of a job that is only a row wait to be saved, as if it had just been downloaded.
void keepResult(Session &session, const QUuid &jobID);
