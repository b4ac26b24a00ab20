#pragma once

#include "inspector/inspected.h"
#include "ui/view_model.h"

// How an item was made: by which model, from which prompt and references, and at what cost.
class OriginViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")

public:
    OriginViewModel(const Shell &shell, Inspected &inspected);

Q_SIGNALS:
    void changed();

private:
    const Shell &m_shell;
    Inspected &m_inspected;
};
