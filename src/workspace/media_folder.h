#pragma once

#include "base/files.h"

// Makes a folder for media, if need be. False where none can be: people put a link in its place, to keep their files on a larger
// disk. What lies there counts as missing, and stays untouched.
bool makeMediaFolder(const Folder &workspace, const QString &folder);
// Throws PeloraError where no result of a generation could be saved, before it is bought.
void requireFolderForResults(const Folder &workspace, const QString &folder);
