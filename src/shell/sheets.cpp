/*
 * Keeps one tool sheet for clips at a time. setClipTool() closes the present sheet and has open()
 * make the next from the kinds that were added. A closed sheet stays alive until another replaces
 * it or forget() is called.
 */
#include "shell/sheets.h"

#include "store/library_store.h"

Sheets::Sheets(const LibraryStore &store)
    : m_store(store)
{
    connect(&store, &LibraryStore::workspaceChanged, this, [this] { setClipTool(std::nullopt); });
    connect(&store, &LibraryStore::changed, this, [this] {
        // A join isn't tied to its first clip, so it stays when that is gone.
        if (m_clipTool && m_clipTool->kind != ClipTool::join && !m_store.tables().assets.record(m_clipTool->assetIDs.value(0)))
            setClipTool(std::nullopt);
    });
}

void Sheets::add(ClipTool::Kind tool, MediaType type, const char *file, const Make &make)
{
    m_kinds.push_back({tool, type, file, make});
}

void Sheets::setClipTool(const std::optional<ClipTool> &tool)
{
    if (std::exchange(m_clipTool, tool) == tool)
        return;
    if (m_sheet)
        m_sheet->close();
    if (tool)
        open(*tool);
}

void Sheets::open(ClipTool tool)
{
    const RecordTable<Asset> &assets = m_store.tables().assets;
    // Items that are gone drop out, and the first one left decides the type: after a deleted
    // picture, a video gets the video's sheet.
    tool.assetIDs.removeIf([&](const QUuid &id) { return !assets.record(id); });
    const Asset *first = assets.record(tool.assetIDs.value(0));
    for (const Kind &kind : m_kinds) {
        if (!first || kind.tool != tool.kind || kind.type != first->type())
            continue;
        if (std::unique_ptr<ToolSheet> sheet = kind.make(tool)) {
            m_sheet.swap(sheet); // the one before lives until the window shows the new one
            m_file = kind.file;
            return Q_EMIT changed();
        }
    }
    // No kind made a sheet. Clearing the tool lets the same request be tried again instead of
    // being taken for a repeat.
    m_clipTool.reset();
}

void Sheets::forget()
{
    if (m_sheet && !m_sheet->isOpen()) {
        // Moved out first, so listeners find no sheet while the old one still lives until the
        // block ends.
        const std::unique_ptr<ToolSheet> before = std::move(m_sheet);
        Q_EMIT changed();
    }
}
