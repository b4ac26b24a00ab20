#pragma once

#include "gallery/gallery_cells.h"

// What clicks and keys in the gallery do to the selection.
class GallerySelection : public QObject {
    Q_OBJECT

public:
    GallerySelection(GalleryCells &cells, WorkspaceState &state);

    // A click: Ctrl adds or removes the item, Shift extends the selection from the inspected item to it.
    Q_INVOKABLE void select(const QUuid &id, Qt::KeyboardModifiers modifiers);
    Q_INVOKABLE void selectAll();
    // Selects the item, or focuses the card, so many places on, or stays at an end. Without a place to start from it begins at
    // that end.
    Q_INVOKABLE void step(int offset);
    // Selects the items on the way to the one so many places on, too, and inspects that. The way back takes them out again.
    void extend(int offset);
    // Takes the items that the gallery doesn't show out of the selection; one of the rest is inspected instead.
    void dropHidden();

    // How many tiles of at least this size stand side by side.
    Q_INVOKABLE static int columns(double width, double tileSize);

private:
    std::optional<QUuid> firstOf(const QSet<QUuid> &selection) const; // the item that the gallery shows first

    GalleryCells &m_cells;
    const GalleryModel &m_gallery = m_cells.items();
    WorkspaceState &m_state;
    bool m_inGallery = true; // the window shows the gallery
};
