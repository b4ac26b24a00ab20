#include "video/clip_trim_sheet.h"

#include "store/library_store.h"
#include "store/lookups.h"

ClipTrimSheet::ClipTrimSheet(const Shell &shell, const QUuid &id, double start, std::optional<double> end)
    : TrimSheet(shell, id, start, end)
    , m_poster(thumbnailURL(shell.store.requireLibrary(), *shell.store.tables().assets.record(id)))
{
}

void ClipTrimSheet::moveStart(double time)
{
    stop();
    setStart(time);
    m_player.seek(start());
}

void ClipTrimSheet::moveEnd(double time)
{
    // The frame that begins at the end isn't kept. Files round their times to milliseconds.
    constexpr double beforeNextFrame = 0.002;
    stop();
    setEnd(time);
    m_player.seek(end() - beforeNextFrame);
}
