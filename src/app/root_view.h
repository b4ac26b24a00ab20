#pragma once

#include "app/appearance.h"
#include "app/backup_panel.h"
#include "app/central_view.h"
#include "app/filter_view.h"
#include "app/gallery_view.h"
#include "app/import_panel.h"
#include "app/item_dialogs.h"
#include "app/library_commands.h"
#include "app/sidebar_view.h"
#include "app/status_view.h"

// What the windows bind to: one object for each of their regions.
class RootView : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("There is one.")
    Q_PROPERTY(Alerts *alerts READ alerts CONSTANT)
    Q_PROPERTY(AppBus *bus READ bus CONSTANT)
    Q_PROPERTY(Appearance *appearance READ appearance CONSTANT)
    Q_PROPERTY(WorkspaceChooser *chooser READ chooser CONSTANT)
    Q_PROPERTY(BackupPanel *backup READ backup CONSTANT)
    Q_PROPERTY(LibraryCommands *commands READ commands CONSTANT)
    Q_PROPERTY(QString version READ version CONSTANT)
    Q_PROPERTY(QString nameWithVersion READ nameWithVersion CONSTANT)
    Q_PROPERTY(LibraryView *library READ library CONSTANT)
    Q_PROPERTY(ImportPanel *importPanel READ importPanel CONSTANT)
    Q_PROPERTY(ProjectSheet *projectSheet READ projectSheet CONSTANT)
    Q_PROPERTY(SidebarView *sidebar READ sidebar CONSTANT)
    Q_PROPERTY(FilterView *filters READ filters CONSTANT)
    Q_PROPERTY(StatusView *status READ status CONSTANT)
    Q_PROPERTY(CentralView *central READ central CONSTANT)
    Q_PROPERTY(ItemDialogs *dialogs READ dialogs CONSTANT)
    Q_PROPERTY(GalleryView *gallery READ gallery CONSTANT)

public:
    RootView(Services &services, PeloraTheme &theme);

    Alerts *alerts() { return &m_alerts; }
    AppBus *bus() { return &m_bus; }
    Appearance *appearance() { return &m_appearance; }
    WorkspaceChooser *chooser() { return &m_chooser; }
    BackupPanel *backup() { return &m_backup; }
    LibraryCommands *commands() { return &m_commands; }
    LibraryView *library() { return &m_library; }
    ImportPanel *importPanel() { return &m_importPanel; }
    ProjectSheet *projectSheet() { return &m_projectSheet; }
    SidebarView *sidebar() { return &m_sidebar; }
    FilterView *filters() { return &m_filters; }
    StatusView *status() { return &m_status; }
    CentralView *central() { return &m_central; }
    ItemDialogs *dialogs() { return &m_dialogs; }
    GalleryView *gallery() { return &m_gallery; }
    static QString version();
    static QString nameWithVersion();

private:
    Alerts m_alerts;
    AppBus m_bus;
    Appearance m_appearance;
    WorkspaceChooser m_chooser;
    BackupPanel m_backup;
    LibraryView m_library;
    ImportPanel m_importPanel;
    ProjectSheet m_projectSheet;
    LibraryCommands m_commands;
    SidebarView m_sidebar;
    FilterView m_filters;
    StatusView m_status;
    CentralView m_central;
    ItemDialogs m_dialogs;
    GalleryView m_gallery;
};
