#include "sequences/sequences.h"

#include "sequences/sequence_menu.h"
#include "sequences/sequence_trim_view_model.h"
#include "shell/pages.h"
#include "shell/sheets.h"
#include "store/saved_sequences.h"

Sequences::Sequences(const Shell &shell, const BillingState &billing, Gallery &gallery, Video &video, Storyboards &storyboards)
    : m_shell(shell)
    , m_billing(billing)
    , m_gallery(gallery)
    , m_video(video)
    , m_storyboards(storyboards)
{
    const auto listsPlace = [this] { return m_browser.listsPlace(); };
    shell.pages.add({.mode = WorkspaceMode::sequences,
        .page = {"Gallery/CardBrowserView", &m_browser},
        .tab = {{.rank = 30, .symbol = "film.stack", .offered = listsPlace}},
        .listsPlace = listsPlace,
        .keepsSelection = false,
        .search = {.placeholder = u"Search sequences"_s}});
    shell.pages.add({.mode = WorkspaceMode::sequence,
        .page = {"Sequences/SequenceEditorView", this},
        .under = [] { return WorkspaceMode::sequences; },
        .search = {.offered = false},
        .controls = {"Sequences/BackToSequences", &m_editor},
        .inspector = false});
    shell.sheets.add(ClipTool::trimEntry, MediaType::video, "Sequences/SequenceTrimSheet",
        [this, &shell](const ClipTool &opened) -> std::unique_ptr<ToolSheet> {
            const std::optional<SequenceClip> entry = m_open.entry(opened.entryID);
            return entry ? std::make_unique<SequenceTrimViewModel>(shell, m_open.id(), *entry) : nullptr;
        });
    connect(&m_open, &OpenSequence::acted, this, [this] { m_storyboards.act(); });
    connect(&m_open, &OpenSequence::trimmingAsked, this, [this, &shell](const QUuid &id) {
        Q_EMIT m_open.acted();
        if (const std::optional<SequenceClip> entry = m_open.entry(id))
            shell.sheets.setClipTool(ClipTool{ClipTool::trimEntry, {entry->assetID}, {}, id});
    });
    addSequenceMenu(shell);
    connect(&m_open, &OpenSequence::pickingAsked, this, &Sequences::pick);
}

void Sequences::pick(MediaType type)
{
    const ClipSequence *sequence = m_open.row();
    if (!sequence)
        return;
    Q_EMIT m_open.acted();
    SequencePicker::Offer offer{.kind = type, .projectID = sequence->projectID};
    if (type == MediaType::audio) {
        for (const SequenceSound &bed : sequence->sounds())
            offer.excluded.append(bed.assetID);
    }
    m_storyboards.picker()->open(offer, [this, type, id = sequence->id](const QList<QUuid> &ids) {
        if (type == MediaType::video)
            m_shell.savedSequences.addToSequence(id, ids);
        else
            m_sounds.addSounds(id, ids);
    });
}
