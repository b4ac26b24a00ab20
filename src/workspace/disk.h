#pragma once

#include "base/files.h"

// What a folder's disk has left, in bytes; none where the disk doesn't tell.
std::optional<qint64> freeRoom(const Folder &folder);
// Whether a folder that files are written to was deleted, or its disk unplugged. It waits for the disk.
bool isGone(const Folder &folder, const QString &within = u".pelora"_s);
