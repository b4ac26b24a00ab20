#pragma once

#include <QStringList>

// The media files that dropping or watching a location brings: those below a folder, without hidden ones and links, sorted. A
// file comes back as it is: whether it holds media shows when it is read. Never fails, and may run on any thread.
QStringList importCandidates(const QString &path);
