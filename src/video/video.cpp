/*
 * Ties the video tools to the window and to the jobs. The constructor registers a factory for each
 * sheet, and these sheets share m_edits for their changes. It also adds a step that runs after a
 * job has saved its outputs: layUnderIfAsked() decides whether a new sound belongs under a clip,
 * and layUnder() makes that clip and tells the user how it went.
 */
#include "video/video.h"

#include "billing/payment.h"
#include "gallery/gallery.h"
#include "jobs/jobs.h"
#include "shell/sheets.h"
#include "store/clip_lookups.h"
#include "video/add_sound_view_model.h"
#include "video/clip_menu.h"
#include "video/join_clips_view_model.h"
#include "video/lay_under_clip_view_model.h"
#include "video/trim_clip_view_model.h"

Video::Video(const Shell &shell, Payment &payment, Assistant &assistant, Gallery &gallery, Jobs &jobs)
    : m_store(shell.store)
    , m_orders(shell, payment, jobs)
{
    const BillingState &billing = payment.billing();
    addClipMenu(shell, billing);
    // The factories run later, when a sheet opens. `billing` is itself a reference, so capturing
    // it leads to the payment's object and not to a local that is gone.
    shell.sheets.add(ClipTool::join, MediaType::video, "Video/JoinClipsSheet", [this, &shell, &billing](const ClipTool &opened) {
        return std::make_unique<JoinClipsViewModel>(shell, billing, m_edits, opened.assetIDs);
    });
    shell.sheets.add(ClipTool::trim, MediaType::video, "Video/TrimClipSheet", [this, &shell, &billing](const ClipTool &opened) {
        return std::make_unique<TrimClipViewModel>(shell, billing, m_edits, opened.assetIDs.first());
    });
    shell.sheets.add(ClipTool::addSound, MediaType::video, "Video/AddSoundSheet",
        [this, &shell, &payment, &assistant, &gallery](const ClipTool &opened) {
            return std::make_unique<AddSoundViewModel>(
                shell, payment, assistant, gallery.items(), m_edits, m_orders, opened.assetIDs.first());
        });
    shell.sheets.add(ClipTool::layUnder, MediaType::audio, "Video/LayUnderClipSheet",
        [this, &shell, &billing, &gallery](const ClipTool &opened) {
            return std::make_unique<LayUnderClipViewModel>(shell, billing, gallery.items(), m_edits, opened.assetIDs.first());
        });
    // The step stays with the jobs, so the witness is checked before `this` is touched.
    jobs.steps().afterSaving.push_back([this, alive = m_whileAlive.witness()](JobRun run, QList<QUuid> outputs) -> QCoro::Task<> {
        if (!alive.expired())
            co_await layUnderIfAsked(run.request, outputs);
    });
}

QCoro::Task<> Video::layUnderIfAsked(GenerationRequest request, QList<QUuid> outputs)
{
    const Tables &tables = m_store.tables();
    // Without outputs, value(0) gives a null id and no sound is found. Of several takes, only the
    // first is laid under the clip.
    const Asset *sound = tables.assets.record(outputs.value(0));
    const bool isAsked =
        request.layUnder && tables.assets.record(*request.layUnder) && sound && sound->type() == MediaType::audio;
    // A sound that already has a clip made from it is left alone, so a repeated step makes no
    // second one.
    if (isAsked && ::children(tables, sound->id, RelationshipType::soundFrom).isEmpty())
        co_await m_whileAlive(layUnder(sound->id, *request.layUnder, request.keepOwnSound.value_or(false)));
}

// The job is completed already, whatever comes of this.
QCoro::Task<> Video::layUnder(QUuid soundID, QUuid clipID, bool keepOwnSound)
{
    // Read before the wait, as the clip may be gone afterwards. The caller has just made sure that
    // it exists.
    const QString subject = u"The sound for “%1”"_s.arg(m_store.tables().assets.record(clipID)->filename());
    QString notice;
    try {
        const QUuid id = co_await m_whileAlive(m_edits.addSound(soundID, clipID, keepOwnSound));
        // If the new clip has already left the library, the notice stays empty and nothing is
        // shown.
        if (const Asset *made = m_store.tables().assets.record(id))
            notice = subject + u" is ready: %1."_s.arg(made->filename());
    } catch (const PeloraError &error) {
        notice = subject + u" is in the gallery, but it could not be laid under the clip: "_s + error.message();
    }
    if (!notice.isEmpty())
        Q_EMIT m_store.notice(notice);
}
