#pragma once

#include "base/files.h"

// Room that a workspace holds back on its disk. Opening it, moving items to its Trash and emptying that write a little before
// they free anything, so without this a full disk would lock people out of the very means to make room. None of these fails.
namespace DiskReserve {

void keep(const Folder &workspace); // holds the room back, if the disk can spare it
// These give up as much of the reserve as the disk lacks.
void makeRoomToOpen(const Folder &workspace);
void makeRoomToTrash(const Folder &workspace);
void makeRoomToPurge(const Folder &workspace);

bool holds(const QString &path); // whether this file of a workspace is a part of the reserve

} // namespace DiskReserve
