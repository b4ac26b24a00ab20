#pragma once

#include "base/files.h"

// Most disks that people carry about are pickier than a computer's own: "Cat.png" and "cat.png" are one file there, and some
// signs can't stand in a name.

// A name or path as such disks compare it.
QString withoutCase(QString path);

// Whether a file is also found there by its name in other letters.
bool ignoresCase(const Folder &folder, const QString &file);

// The name without signs that such disks refuse.
QString plainName(QString name);
