/*
 * Supplies what the shared sheet leaves open for trimming: the line that tells what is kept, and
 * the edit that makes the new clip.
 */
#include "video/trim_clip_view_model.h"

#include "billing/free_text.h"

TrimClipViewModel::TrimClipViewModel(const Shell &shell, const BillingState &billing, ClipEdits &edits, const QUuid &id)
    : ClipTrimSheet(shell, id)
    , m_billing(billing)
    , m_edits(edits)
{
}

QString TrimClipViewModel::keptText() const
{
    return freeText(m_billing, u"Keeps %1 seconds as a new clip. Done on this computer; no credits are used."_s.arg(kept()));
}

void TrimClipViewModel::keepMarked()
{
    make(m_edits.trimClip(m_id, start(), end()));
}
