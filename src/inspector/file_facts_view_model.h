#pragma once

#include "inspector/inspected.h"
#include "ui/view_model.h"

// Where an item's file came from and lies, and what can be done with it.
class FileFactsViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The inspector has one.")

public:
    FileFactsViewModel(const Shell &shell, Inspected &inspected);

Q_SIGNALS:
    void changed();

private:
    const Shell &m_shell;
    Inspected &m_inspected;
};
