#pragma once

#include "shell/services.h"
#include "ui/view_model.h"

// The commands that belong to no feature: Undo and Redo, Cut, Copy and Paste, Settings and Quit.
class LibraryCommands : public ViewModel {
    Q_OBJECT

public:
    explicit LibraryCommands(Services &services);

private:
    Choice aboutHistory();
    Choice step(bool redo);
    Choice copy();
    Choice paste();

    Services &m_services;
};
