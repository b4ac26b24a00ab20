#pragma once

#include <QStringList>

#include <stop_token>

// The media files that dropping or watching a location brings: those below a folder, sorted, without hidden ones, links and
// the thumbnails of workspaces. A file comes back as it is: whether it holds media shows when it is read. Never fails, and may
// run on any thread.
QStringList importCandidates(const QString &path, const std::stop_token &stop = {});
