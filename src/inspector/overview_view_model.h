#pragma once

#include "inspector/inspected.h"
#include "ui/view_model.h"

// An item's name, status, rating and notes, edited where they stand, and its plain facts.
class OverviewViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")

public:
    OverviewViewModel(const Shell &shell, Inspected &inspected);

Q_SIGNALS:
    void changed();

private:
    const Shell &m_shell;
    Inspected &m_inspected;
};
