#include "store/gallery_selection.h"

#include <algorithm>

GallerySelection::GallerySelection(const GalleryModel &gallery, WorkspaceState &state)
    : m_gallery(gallery)
    , m_state(state)
{
}

void GallerySelection::select(const QUuid &id, Qt::KeyboardModifiers modifiers)
{
    QSet<QUuid> selection = m_state.selection();
    const bool extend = modifiers & Qt::ShiftModifier;
    if ((modifiers & Qt::ControlModifier) || (extend && selection.contains(id))) {
        if (!selection.remove(id))
            selection.insert(id);
    } else if (const int from = m_gallery.focusedRow(), to = m_gallery.rowOf(id); extend && from >= 0 && to >= 0) {
        for (int row = std::min(from, to); row <= std::max(from, to); ++row)
            selection.insert(m_gallery.at(row).id);
    } else {
        selection = {id};
    }

    std::optional<QUuid> inspected;
    if (selection.contains(id)) {
        inspected = id;
    } else {
        for (int row = 0; row < m_gallery.count() && !inspected; ++row) {
            if (selection.contains(m_gallery.at(row).id))
                inspected = m_gallery.at(row).id;
        }
    }
    m_state.select(selection, inspected);
}

void GallerySelection::selectAll()
{
    const QList<QUuid> ids = m_gallery.ids();
    m_state.select({ids.begin(), ids.end()}, m_state.inspectedID());
}

void GallerySelection::step(int offset)
{
    if (m_gallery.count() == 0)
        return;
    const int last = m_gallery.count() - 1;
    const int from = m_gallery.focusedRow();
    int row = from + offset;
    if (from < 0)
        row = offset > 0 ? 0 : last;
    else if (row < 0 || row > last)
        row = from;
    m_state.inspect(*m_gallery.at(row).asset);
}

int GallerySelection::columns(double width, double tileSize)
{
    constexpr double inset = 14;
    constexpr double spacing = 10;
    return std::max(1, int((width - 2 * inset + spacing) / (tileSize + spacing)));
}
