#include "sequences/sequences.h"

#include "shell/pages.h"

Sequences::Sequences(const Shell &shell, const BillingState &billing, Gallery &gallery, Video &video, Storyboards &storyboards)
    : m_shell(shell)
    , m_billing(billing)
    , m_gallery(gallery)
    , m_video(video)
    , m_storyboards(storyboards)
{
    shell.pages.add({.mode = WorkspaceMode::sequence,
        .page = {"Sequences/SequenceEditorView", this},
        .under = [] { return WorkspaceMode::sequences; },
        .search = {.offered = false},
        .controls = {"Sequences/BackToSequences", &m_editor},
        .inspector = false});
}
