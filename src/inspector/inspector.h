#pragma once

#include "inspector/lineage_view_model.h"
#include "shell/part.h"

// What the window tells of one item: how it was made, and what came of it.
class Inspector : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    explicit Inspector(const Shell &shell);

private:
    const Shell &m_shell;
    PART(LineageViewModel, lineage, m_shell)
};
