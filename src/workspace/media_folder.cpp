#include "workspace/media_folder.h"

bool makeMediaFolder(const Folder &workspace, const QString &folder)
{
    try {
        workspace.makeFolder(folder);
        return true;
    } catch (const PeloraError &error) {
        qWarning("%s holds no media: %s", qPrintable(folder), error.what());
        return false;
    }
}

void requireFolderForResults(const Folder &workspace, const QString &folder)
{
    if (!makeMediaFolder(workspace, folder))
        throw PeloraError(
            u"The result couldn’t be saved: “%1” isn’t a folder inside this workspace. Nothing was sent."_s.arg(folder));
}
