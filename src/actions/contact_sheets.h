#pragma once

#include "gallery/gallery.h"
#include "shell/part.h"
#include "shell/shell.h"

// Items side by side: the sheets that the library keeps, and the one that the window shows.
class ContactSheets : public QObject {
    Q_OBJECT

public:
    ContactSheets(const Shell &shell, Gallery &gallery, Jobs &jobs);

private:
    const Shell &m_shell;
    Gallery &m_gallery;
    Jobs &m_jobs;
};
