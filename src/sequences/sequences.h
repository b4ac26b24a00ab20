#pragma once

#include "billing/billing_state.h"
#include "sequences/clip_strip_view_model.h"
#include "sequences/sequence_browser_view_model.h"
#include "sequences/sequence_controls_view_model.h"
#include "sequences/sequence_editor_view_model.h"
#include "sequences/sequence_sounds_view_model.h"
#include "shell/part.h"
#include "storyboards/storyboards.h"

// Clips one after another, with sounds under them: the page that lists sequences, and the editor of one.
class Sequences : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(Storyboards *storyboards READ storyboards CONSTANT)

public:
    Sequences(const Shell &shell, const BillingState &billing, Gallery &gallery, Video &video, Storyboards &storyboards);

    Storyboards *storyboards() { return &m_storyboards; }

private:
    void pick(MediaType type);

    const Shell &m_shell;
    const BillingState &m_billing;
    Gallery &m_gallery;
    Video &m_video;
    Storyboards &m_storyboards;
    OpenSequence m_open{m_shell};
    PART(SequenceEditorViewModel, editor, m_shell, m_video.local(), m_open)
    PART(SequenceControlsViewModel, controls, m_open)
    PART(ClipStripViewModel, strip, m_shell, m_open)
    PART(SequenceSoundsViewModel, sounds, m_shell, m_video.local(), m_open)
    PART(SequenceBrowserViewModel, browser, m_shell, [this] { m_storyboards.planStoryboard(); })
};
