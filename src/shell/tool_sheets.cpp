/*
 * Follows the window's clip tool: a change of it in WorkspaceState reaches follow(), which closes
 * the current sheet and makes one of the kind that add() registered. A closed sheet stays in
 * m_sheet, so that it can fade, until forget() or the next opening replaces it.
 */
#include "shell/tool_sheets.h"

#include "store/library_store.h"

void ToolSheet::cancel()
{
    if (m_open && !busy())
        m_shell.state.setClipTool(std::nullopt);
}

void ToolSheet::close()
{
    if (std::exchange(m_open, false))
        Q_EMIT closed();
}

void ToolSheet::make(QCoro::Task<QUuid> edit)
{
    run(std::move(edit), [this](const QUuid &id) {
        const Asset *made = m_shell.store.tables().assets.record(id);
        if (m_open && made)
            m_shell.state.finishClipTool(*made);
    });
}

ToolSheets::ToolSheets(const LibraryStore &store, WorkspaceState &state)
    : m_store(store)
    , m_state(state)
{
    connect(&state, &WorkspaceState::clipToolChanged, this, &ToolSheets::follow);
}

void ToolSheets::add(ClipTool::Kind tool, MediaType type, const char *file, const Make &make)
{
    m_kinds.insert_or_assign({tool, type}, Kind{file, make});
}

Page ToolSheets::page() const
{
    return {m_file, m_sheet.get()};
}

void ToolSheets::follow()
{
    if (m_sheet)
        m_sheet->close();
    const std::optional<ClipTool> tool = m_state.clipTool();
    if (!tool)
        return;
    // Items without a record are dropped; if none is left, the tool is cleared and no sheet is
    // made.
    QList<QUuid> ids = tool->assetIDs;
    ids.removeIf([this](const QUuid &id) { return !m_store.tables().assets.record(id); });
    const Asset *first = m_store.tables().assets.record(ids.value(0));
    const auto kind = m_kinds.find({tool->kind, first ? first->type() : MediaType::video});
    if (!first || kind == m_kinds.end())
        return m_state.setClipTool(std::nullopt);

    // The old sheet lives until after changed(), so readers of the page can move on before it is
    // destroyed.
    const std::unique_ptr<ToolSheet> before = std::exchange(m_sheet, kind->second.make(ids));
    m_file = kind->second.file;
    Q_EMIT changed();
}

void ToolSheets::forget()
{
    // A new sheet may have opened during the fade, and it must stay.
    if (m_sheet && !m_sheet->isOpen()) {
        const std::unique_ptr<ToolSheet> before = std::move(m_sheet);
        Q_EMIT changed();
    }
}
