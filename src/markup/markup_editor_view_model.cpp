/*
 * Runs the sheet for marking one picture and hands the boxes to the callback given to edit(). That
 * callback is also the open state: apply(), cancel() and a change of workspace take it away, which
 * closes the sheet.
 */
#include "markup/markup_editor_view_model.h"

#include "shell/sheets.h"

MarkupEditorViewModel::MarkupEditorViewModel(const Shell &shell)
    : m_shell(shell)
{
    shell.sheets.add({"Markup/MarkupEditor", this});
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &MarkupEditorViewModel::cancel);
}

void MarkupEditorViewModel::edit(const QUuid &itemID, const QList<MarkupBox> &boxes, const Apply &apply)
{
    m_item = MediaItem::of(m_shell, itemID);
    m_areas.setBoxes(boxes);
    m_apply = apply;
    Q_EMIT changed();
}

void MarkupEditorViewModel::apply()
{
    // Taken out before the call, so that a callback that calls edit() leaves the sheet open with
    // its new one.
    if (const Apply apply = std::exchange(m_apply, nullptr))
        apply(m_areas.boxes());
    Q_EMIT changed();
}

void MarkupEditorViewModel::cancel()
{
    m_apply = nullptr;
    Q_EMIT changed();
}
