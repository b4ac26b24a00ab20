#pragma once

#include <QStringList>

#include <functional>
#include <stop_token>
#include <string>

struct ImportCandidates {
    QStringList files;
    QStringList failures; // a line for each file or folder that can't be reached, since its name isn't valid UTF-8
};

// The media files that dropping or watching locations brings: those below a folder, sorted, without hidden ones, links, the
// thumbnails of workspaces, and the open `workspace`, whose trashed items would come back. A file comes back as it is: whether
// it holds media shows when it is read. Never fails, and may run on any thread. `enter` is asked about each folder before that is
// listed, and leaves it out by returning false.
ImportCandidates importCandidates(const QStringList &paths, const QString &workspace, const std::stop_token &stop = {},
    const std::function<bool(const std::string &folder)> &enter = {});
