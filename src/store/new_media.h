#pragma once

#include "base/files.h"
#include "model/asset.h"

// A media file in the workspace that isn't in the library yet. It vanishes with this object, unless it gets another name.
struct NewMedia {
    Asset asset; // with the names that the files have now
    NewFile file;
    std::optional<NewFile> thumbnail;
};

// A copy of a file from anywhere, which is read once. The folder is that of a project, or the Inbox. For workers.
NewMedia copyMedia(const Folder &workspace, const QString &folder, const QString &source, const std::stop_token &stop);
