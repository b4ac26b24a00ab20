#pragma once

#include "shell/part.h"
#include "shell/shell.h"

#include <QtQml/qqmlregistration.h>

// Copies of items for a folder outside of the workspace, with their history if the user wants that.
class MediaExport : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    explicit MediaExport(const Shell &shell);

private:
    const Shell &m_shell;
};
