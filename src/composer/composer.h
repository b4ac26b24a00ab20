/*
 * Holds the parts of the prompt bar as members of one object and hands them references to each
 * other. m_state is their centre: helpers change or read it, and view models present it to QML.
 * C++ builds members in the order of their declaration and destroys them in reverse, so a member
 * may use in its constructor only what stands above it, and the order below is part of how this
 * works.
 */
#pragma once

#include "assistant/assistant.h"
#include "billing/payment.h"
#include "composer/composer_bar_view_model.h"
#include "composer/composer_costs.h"
#include "composer/composer_keeper.h"
#include "composer/composer_state.h"
#include "composer/intent_preview.h"
#include "composer/item_references.h"
#include "composer/notices_view_model.h"
#include "composer/project_chip_view_model.h"
#include "composer/prompt_tools_view_model.h"
#include "composer/prompt_view_model.h"
#include "composer/references_view_model.h"
#include "composer/reused_settings.h"
#include "composer/settings_view_model.h"
#include "composer/submit_view_model.h"
#include "composer/work_from_item.h"
#include "gallery/gallery.h"
#include "picker/model_controls.h"
#include "shell/part.h"
#include "shell/shell.h"

// The prompt bar at the foot of the window, from which everything new is ordered.
class Composer : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(PayWithViewModel *payWith READ payWith CONSTANT)

public:
    // The arguments are kept as references, so all five have to outlive the composer.
    Composer(const Shell &shell, Payment &payment, Assistant &assistant, Gallery &gallery, Jobs &jobs);

    // Other features fill the bar here.
    ComposerState &state() { return m_state; }
    // This and the next two hand out members, which are valid only as long as the composer is.
    ReferenceAttachments &attachments() { return m_attachments; }
    ReusedSettings &reusedSettings() { return m_reusedSettings; }
    WorkFromItem &workFromItem() { return m_workFromItem; }
    // Belongs to Payment and is passed on so that QML reaches it from here.
    PayWithViewModel *payWith() const { return m_payment.payWith(); }
    Q_INVOKABLE void showAudio(); // the sound composer instead, where the text goes along

private:
    // The initialisers below read these references, so they have to stay on top. Below m_state,
    // m_shell would still be unbound when the catalog is taken from it.
    const Shell &m_shell;
    Payment &m_payment;
    Assistant &m_assistant;
    Gallery &m_gallery;
    Jobs &m_jobs;
    // Everything from m_keeper to m_workFromItem takes this in its constructor, so it comes before
    // them. It is also destroyed after them, so they can still use it as they go.
    ComposerState m_state{m_shell.catalog};
    ComposerKeeper m_keeper{m_shell, m_state};
    IntentPreview m_preview{m_state};
    // Costs depend on the preview as well as on the state, hence its place after m_preview.
    ComposerCosts m_costs{m_state, m_preview, m_payment};
    OutputSettings m_outputSettings{m_state, m_payment};
    ReferenceAttachments m_attachments{m_shell, m_state};
    ReusedSettings m_reusedSettings{m_shell, m_state};
    WorkFromItem m_workFromItem{m_shell, m_state, m_payment};
    // The order counts among these parts too: m_settings takes m_lengths, and m_notices takes
    // m_lengths, m_submit and the picker of m_models. A part moved above one that it takes would
    // get a reference to an object that isn't built yet.
    PART(ComposerBarViewModel, bar, m_state)
    PART(ModelControls, models, m_shell.catalog, m_state.models(), m_payment)
    PART(ProjectChipViewModel, projectChip, m_state, m_shell.store)
    PART(PromptViewModel, prompt, m_shell, m_state)
    PART(PromptToolsViewModel, promptTools, m_shell, m_payment, m_assistant, m_state)
    PART(SubmitViewModel, submit, m_shell, m_payment, m_assistant.falAssistant(), m_jobs, m_gallery.cells(), m_state, m_preview,
        m_costs)
    PART(LengthsViewModel, lengths, m_state, m_outputSettings, m_costs)
    PART(SettingsViewModel, settings, m_state, m_outputSettings, m_costs, m_lengths)
    PART(NoticesViewModel, notices, m_state, m_preview, m_outputSettings, m_costs, m_lengths, m_submit, m_payment,
        m_shell.settingsTabs, *m_models.picker())
    PART(ReferencesViewModel, references, m_shell, m_state, m_attachments, m_gallery.items())
    ItemReferences m_itemReferences{m_shell, m_workFromItem, m_attachments, m_reusedSettings};
};
