#pragma once

#include "app/navigation_view_model.h"

// Asks the user for files or a folder to import. They go where the window was as it asked.
class ImportViewModel : public QObject {
    Q_OBJECT

public:
    ImportViewModel(const Shell &shell, const NavigationViewModel &navigation);

private:
    void importFiles();
    void importFolder();
    std::function<void(const QStringList &paths)> import() const; // into the place where the window is now

    const Shell &m_shell;
    const NavigationViewModel &m_navigation;
};
