#pragma once

#include "gallery/gallery_selection.h"
#include "intake/media_import.h"
#include "store/projects.h"

#include <QUrl>

// Files dropped onto a place of the window. Those of the library's own items move there if it is a project or the Inbox; all
// others are imported.
class MediaDrop {
public:
    MediaDrop(LibraryStore &store, Projects &projects, MediaImport &import, GallerySelection &selection)
        : m_store(store)
        , m_projects(projects)
        , m_import(import)
        , m_selection(selection)
    {
    }

    QCoro::Task<> receive(QList<QUrl> files, Place location);

private:
    LibraryStore &m_store;
    Projects &m_projects;
    MediaImport &m_import;
    GallerySelection &m_selection;
    Lifetime m_whileAlive;
};
