/*
 * A sheet never closes itself here: cancel() and a finished edit clear the clip tool, while
 * close() flips m_open and so emits closed() at most once.
 */
#include "shell/tool_sheet.h"

#include "shell/sheets.h"
#include "store/library_store.h"

void ToolSheet::cancel()
{
    if (m_open && !busy())
        m_shell.sheets.setClipTool(std::nullopt);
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
        if (!m_open || !made)
            return;
        m_shell.sheets.setClipTool(std::nullopt);
        m_shell.state.playNew(*made);
    });
}
