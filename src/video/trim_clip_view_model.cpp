#include "video/trim_clip_view_model.h"

#include "billing/free_text.h"
#include "store/lookups.h"

TrimClipViewModel::TrimClipViewModel(const Shell &shell, const BillingState &billing, ClipEdits &edits, const QUuid &id)
    : TrimSheet(shell, id)
    , m_billing(billing)
    , m_edits(edits)
    , m_poster(thumbnailURL(shell.store.requireLibrary(), *shell.store.tables().assets.record(id)))
{
}

QString TrimClipViewModel::keptText() const
{
    return freeText(m_billing, u"Keeps %1 seconds as a new clip. Done on this computer; no credits are used."_s.arg(kept()));
}

void TrimClipViewModel::moveStart(double time)
{
    stop();
    setStart(time);
    m_player.seek(start());
}

void TrimClipViewModel::moveEnd(double time)
{
    // The frame that begins at the end isn't kept. Files round their times to milliseconds.
    constexpr double beforeNextFrame = 0.002;
    stop();
    setEnd(time);
    m_player.seek(end() - beforeNextFrame);
}

QCoro::Task<QUuid> TrimClipViewModel::trimmed()
{
    return m_edits.trimClip(m_id, start(), end());
}
