#pragma once

#include "app/library_view_model.h"

// Asks the user for files or a folder to import. They go where the window was as it asked.
class ImportViewModel : public QObject {
    Q_OBJECT

public:
    ImportViewModel(const Shell &shell, const LibraryViewModel &library);

private:
    void importPanel(bool folder);

    const Shell &m_shell;
    const LibraryViewModel &m_library;
};
