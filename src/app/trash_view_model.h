#pragma once

#include "gallery/gallery_model.h"
#include "shell/shell.h"
#include "store/trash.h"
#include "ui/view_model.h"

// The way to empty the Trash.
class TrashViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(bool offered READ isOffered NOTIFY changed) // the window shows a Trash with something in it
    Q_PROPERTY(bool enabled READ isEnabled NOTIFY changed)

public:
    TrashViewModel(const Shell &shell, const GalleryModel &items);

    bool isOffered() const;
    bool isEnabled() const { return !busy() && m_shell.store.activeJobs() == 0; }
    Q_INVOKABLE void ask();

Q_SIGNALS:
    void changed();

private:
    void empty();

    const Shell &m_shell;
    const GalleryModel &m_items;
    Trash m_trash{m_shell.store};
};
