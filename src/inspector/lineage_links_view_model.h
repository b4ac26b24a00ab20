#pragma once

#include "inspector/inspected.h"
#include "ui/view_model.h"

// The items from which an item was made, and those made from it.
class LineageLinksViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")

public:
    LineageLinksViewModel(const Shell &shell, Inspected &inspected);

Q_SIGNALS:
    void changed();

private:
    const Shell &m_shell;
    Inspected &m_inspected;
};
