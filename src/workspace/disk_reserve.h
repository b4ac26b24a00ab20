#pragma once

#include "base/files.h"

// Room that a workspace holds back on its disk. Opening it and emptying its Trash write a little before they free anything,
// so without this a full disk would lock people out of the very means to make room. None of these fails.
namespace DiskReserve {

void keep(const Folder &workspace); // where the disk can spare it
// These give up as much of it as the disk lacks.
void makeRoomToOpen(const Folder &workspace);
void makeRoomToPurge(const Folder &workspace);

bool holds(const QString &path); // whether this file of a workspace is a part of it

} // namespace DiskReserve
