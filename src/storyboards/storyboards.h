#pragma once

#include "actions/actions.h"
#include "billing/payment.h"
#include "gallery/gallery.h"
#include "storyboards/new_storyboard_view_model.h"
#include "storyboards/storyboard_panel_view_model.h"
#include "storyboards/storyboard_stage_view_model.h"
#include "video/sequence_picker.h"
#include "video/video.h"

// Films that are planned as shots: a language model divides a script, each shot is drawn, and its still is animated. What was
// made of a storyboard plays and is produced as a sequence.
class Storyboards : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")

public:
    Storyboards(const Shell &shell, Payment &payment, Assistant &assistant, Gallery &gallery, Jobs &jobs);

    void planStoryboard() { m_newStoryboard.begin(); } // opens the sheet that makes one from a script
    ShotOrders &orders() { return m_orders; }
    void act() { m_open.act(); } // the user does something beside typing with the film that is shown

private:
    const Shell &m_shell;
    Payment &m_payment;
    Assistant &m_assistant;
    Gallery &m_gallery;
    Jobs &m_jobs;
    PART(SequencePicker, picker, m_shell, m_gallery.items()) // the window's one
    StoryPlans m_plans{m_shell, m_payment, m_assistant};
    PART(NewStoryboardViewModel, newStoryboard, m_shell, m_plans)
    ShotOrders m_orders{m_shell, m_payment, m_jobs, [this](const QUuid &filmID) { return m_plans.isPlanning(filmID); }};
    OpenStoryboard m_open{m_shell};
    PART(StoryboardStageViewModel, stage, m_shell, m_open)
    PART(StoryboardPanelViewModel, panel, m_shell, m_payment.billing(), m_jobs, m_picker, m_open, m_plans, m_orders)
};
