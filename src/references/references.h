#pragma once

#include "references/saved_reference_browser_view_model.h"
#include "references/saved_reference_editor_view_model.h"
#include "shell/app_bus.h"
#include "shell/pages.h"
#include "shell/part.h"

// Saved references in the window: the pages that list them, and the sheet in which one is edited.
class References : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    // Among the references of a project the user can also have the global ones.
    Q_PROPERTY(bool includeGlobal READ includesGlobal WRITE setIncludeGlobal NOTIFY changed)

public:
    References(const Shell &shell, const GalleryModel &items);

    bool includesGlobal() const { return m_includeGlobal; }
    void setIncludeGlobal(bool include);
    PageSearch &search() { return m_search; }

Q_SIGNALS:
    void changed();

private:
    void addPages();
    const Project *currentProject() const; // null when the place is no project
    void follow();

    const Shell &m_shell;
    const GalleryModel &m_items;
    PageSearch m_search{m_shell.store};
    bool m_includeGlobal = false;
    PART(SavedReferenceBrowserViewModel, browser, m_shell,
        [this](const QUuid &referenceID) { Q_EMIT m_shell.bus.attachAsked(referenceID); })
    PART(SavedReferenceEditorViewModel, editor, m_shell, m_items)
};
