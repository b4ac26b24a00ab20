#include "video/lay_under_clip_view_model.h"

#include "billing/free_text.h"
#include "store/clip_lookups.h"

LayUnderClipViewModel::LayUnderClipViewModel(
    const Shell &shell, const BillingState &billing, const GalleryModel &items, ClipEdits &edits, const QUuid &soundID)
    : ToolSheet(shell)
    , m_billing(billing)
    , m_edits(edits)
    , m_soundID(soundID)
    , m_soundName(shell.store.tables().assets.record(soundID)->filename())
    , m_clips(shell.store, items, MediaType::video, soundID)
{
    connect(this, &LayUnderClipViewModel::busyChanged, this, &LayUnderClipViewModel::changed);
    connect(&m_clips, &CompanionList::modelReset, this, &LayUnderClipViewModel::changed);
}

QString LayUnderClipViewModel::message() const
{
    return freeText(m_billing,
        u"Choose a clip to lay “%1” under. It starts with the picture and stops where the clip ends. A new clip is "
        "made on this computer; no credits are used."_s)
        .arg(m_soundName);
}

void LayUnderClipViewModel::choose(const QUuid &clipID)
{
    m_clips.choose(clipID);
    Q_EMIT changed();
}

// The clip that was chosen may have gone to the Trash meanwhile.
bool LayUnderClipViewModel::isPossible() const
{
    return isOpen() && !busy() && m_clips.hasChosen();
}

void LayUnderClipViewModel::add()
{
    if (isPossible())
        make(m_edits.addSound(m_soundID, m_clips.chosen(), m_keepOwn));
}
