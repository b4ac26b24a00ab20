#pragma once

#include "inspector/inspected.h"
#include "ui/view_model.h"

// The parts into which a sound was separated.
class PartsViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")

public:
    PartsViewModel(const Shell &shell, Inspected &inspected);

Q_SIGNALS:
    void changed();

private:
    const Shell &m_shell;
    Inspected &m_inspected;
};
