#pragma once

#include "inspector/inspected.h"
#include "ui/view_model.h"

// What can be made from an item.
class ItemActionsViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")

public:
    ItemActionsViewModel(const Shell &shell, Inspected &inspected);

Q_SIGNALS:
    void changed();

private:
    const Shell &m_shell;
    Inspected &m_inspected;
};
