#pragma once

#include "inspector/inspected.h"
#include "ui/view_model.h"

// A job that has the focus: what was asked for, how it stands, and what the user can do now.
class JobInspectorViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")

public:
    JobInspectorViewModel(const Shell &shell, Inspected &inspected);

Q_SIGNALS:
    void changed();

private:
    const Shell &m_shell;
    Inspected &m_inspected;
};
