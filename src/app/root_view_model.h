#pragma once

#include "actions/actions.h"
#include "app/appearance_view_model.h"
#include "app/central_view_model.h"
#include "app/import_view_model.h"
#include "app/library_commands.h"
#include "app/search_view_model.h"
#include "app/sidebar_view_model.h"
#include "app/status_view_model.h"
#include "app/trash_view_model.h"
#include "app/update_notice.h"
#include "app/workspace_chooser_view_model.h"
#include "assistant/assistant.h"
#include "audio/audio.h"
#include "audio/audio_composer.h"
#include "billing/payment.h"
#include "comparison/contact_sheets.h"
#include "composer/composer.h"
#include "gallery/gallery.h"
#include "history/history.h"
#include "inspector/inspector.h"
#include "jobs/jobs.h"
#include "markup/marking.h"
#include "references/references.h"
#include "reports/cost_reports.h"
#include "reports/media_export.h"
#include "sequences/sequences.h"
#include "shell/services.h"
#include "upkeep/upkeep.h"
#include "video/video.h"
#include "viewer/asset_view_model.h"

// What the windows bind to: the features, and the regions of the window's frame. Each needs only those above it.
class RootViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("There is one.")
    Q_PROPERTY(Announcer *announcer READ announcer CONSTANT)
    Q_PROPERTY(Alerts *alerts READ alerts CONSTANT)
    Q_PROPERTY(AppBus *bus READ bus CONSTANT)
    Q_PROPERTY(FileChooser *files READ files CONSTANT)
    Q_PROPERTY(Commands *commands READ commands CONSTANT)
    Q_PROPERTY(CentralPages *pages READ pages CONSTANT)
    Q_PROPERTY(SettingsTabs *settingsTabs READ settingsTabs CONSTANT)
    Q_PROPERTY(Sheets *sheets READ sheets CONSTANT)
    Q_PROPERTY(QString version READ version CONSTANT)
    Q_PROPERTY(QString nameWithVersion READ nameWithVersion CONSTANT)

public:
    RootViewModel(Services &services, PeloraTheme &theme, const Outside &outside);
    ~RootViewModel() override;

    Announcer *announcer() { return &m_services.announcer; }
    Alerts *alerts() { return &m_services.alerts; }
    AppBus *bus() { return &m_services.bus; }
    FileChooser *files() { return &m_services.files; }
    Commands *commands() { return &m_services.commands; }
    CentralPages *pages() { return &m_services.pages; }
    SettingsTabs *settingsTabs() { return &m_services.settingsTabs; }
    Sheets *sheets() { return &m_services.sheets; }
    Jobs *jobs() { return &m_jobs; }
    static QString version();
    static QString nameWithVersion();

private:
    Services &m_services;
    const Shell &m_shell = m_services.shell;
    PeloraTheme &m_theme;
    const Outside m_outside;

    // The features
    PART(Payment, payment, m_shell, m_outside)
    PART(Upkeep, upkeep, m_shell, m_services.backup)
    Jobs m_jobs{m_shell, m_payment};
    PART(Gallery, gallery, m_shell, m_payment.billing(), m_jobs)
    History m_history{m_shell, m_payment.billing(), m_jobs, m_gallery.items()};
    PART(References, references, m_shell, m_gallery.items())
    Assistant m_assistant{m_shell, m_payment};
    PART(Marking, marking, m_shell, m_jobs, m_gallery.items())
    PART(Composer, composer, m_shell, m_payment, m_assistant, m_gallery, m_jobs)
    PART(AudioComposer, audioComposer, m_shell, m_payment, m_assistant, m_jobs, m_composer)
    ContactSheets m_sheets{m_shell, m_payment.billing(), m_gallery, m_jobs};
    Audio m_audio{m_shell, m_payment, m_assistant, m_gallery, m_jobs};
    Video m_video{m_shell, m_payment, m_assistant, m_gallery, m_jobs};
    Actions m_actions{m_shell, m_payment, m_assistant, m_composer, m_jobs, m_marking,
        [this](const QUuid &clipID) { return m_video.edits().extractFrame(clipID, ClipFrame::last); }};
    PART(Storyboards, storyboards, m_shell, m_payment, m_assistant, m_gallery, m_jobs)
    PART(Sequences, sequences, m_shell, m_payment.billing(), m_gallery, m_video, m_storyboards)
    PART(CostReports, costReports, m_shell, m_payment.billing())
    PART(MediaExport, mediaExport, m_shell)
    PART(ResultArrivals, arrivals, m_shell, m_jobs, m_marking, m_composer.state())
    PART(AssetViewModel, asset, m_shell, m_jobs, m_marking, m_arrivals)
    PART(Inspector, inspector, m_shell, m_payment.billing(), m_gallery, m_composer, m_jobs, m_marking, m_video)

    // The frame
    PART(AppearanceViewModel, appearance, m_services.settings, m_theme)
    PART(WorkspaceChooserViewModel, chooser, m_shell, m_services.workspaces)
    PART(NavigationViewModel, navigation, m_shell)
    PART(ProjectSheetViewModel, projectSheet, m_shell, m_composer.state())
    PART(SearchViewModel, search, m_services.state, m_services.pages)
    PART(SidebarViewModel, sidebar, m_shell, m_gallery, m_navigation, m_projectSheet)
    PART(StatusViewModel, status, m_shell, m_gallery.items())
    PART(TrashViewModel, trash, m_shell, m_gallery.items())
    PART(CentralViewModel, central, m_shell)
    PART(UpdateNotice, updateNotice, m_services.settings, m_payment.gateway(), m_services.http)
    ImportViewModel m_import{m_shell, m_navigation};
    LibraryCommands m_libraryCommands{m_shell, m_services.undo};
};
