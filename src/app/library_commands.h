#pragma once

#include "shell/shell.h"
#include "store/undo.h"
#include "ui/choice.h"
#include "ui/view_model.h"

// The commands that belong to no feature: Undo and Redo, Cut, Copy and Paste, Settings and Quit.
class LibraryCommands : public ViewModel {
    Q_OBJECT

public:
    explicit LibraryCommands(const Shell &shell, Undo &undo);

private:
    Choice aboutHistory();
    Choice step(HistoryAction action);
    Choice copy();
    Choice paste();

    const Shell &m_shell;
    Undo &m_undo;
};
