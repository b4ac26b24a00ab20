/*
 * Owns the models and view models of the gallery and hands them to one another by reference. The
 * items feed the cells, the selection works on the cells, and the grid brings these together with
 * dropping, controls, dialogs and the first steps.
 */
#pragma once

#include "gallery/filter_view_model.h"
#include "gallery/gallery_view_model.h"
#include "gallery/getting_started.h"
#include "gallery/item_controls.h"
#include "gallery/item_dialogs_view_model.h"
#include "gallery/media_drop.h"
#include "shell/part.h"

class BillingState;

// The library's items in the window: their grid, its filters, and what the user is asked about them.
class Gallery : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    Gallery(const Shell &shell, const BillingState &billing, Jobs &jobs);

    GalleryModel &items() { return m_items; }
    GalleryCells &cells() { return m_cells; }
    MediaDrop &drop() { return m_drop; }

private:
    void addPages();
    void followSearch();

    const Shell &m_shell;
    Jobs &m_jobs;
    // Members are initialized in the order of their declaration, and the initializers from here on
    // use members above them. Moving one above what it takes would hand it something not yet
    // constructed.
    GalleryModel m_items{m_shell.store, m_shell.state, m_shell.catalog};
    GalleryCells m_cells{m_items, m_shell.store, m_shell.state};
    GallerySelection m_selection{m_cells, m_shell.state};
    MediaDrop m_drop{m_shell.store, m_shell.projects, m_shell.import, m_selection};
    PART(FilterViewModel, filters, m_shell.state)
    PART(ItemControls, controls, m_shell, m_items)
    PART(ItemDialogsViewModel, dialogs, m_shell)
    GettingStarted m_gettingStarted;
    // The search that followSearch() saw last.
    QString m_search;
    PART(GalleryViewModel, grid, m_shell, m_jobs, m_cells, m_selection, m_drop, m_controls, m_dialogs, m_gettingStarted)
};
