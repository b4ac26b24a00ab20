#pragma once

#include <QString>

// Opens the desktop's file manager with this file selected, or where it can't do that, in its folder.
void showInFiles(const QString &path);
