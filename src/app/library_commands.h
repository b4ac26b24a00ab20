#pragma once

#include "app/app_bus.h"
#include "app/backup_panel.h"
#include "app/project_sheet.h"
#include "app/workspace_chooser.h"

class QQuickItem;

// The commands of the menu bar. A command is one `Choice`, whether it is chosen from its menu or by its shortcut.
class LibraryCommands : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QStringList shortcuts READ shortcuts CONSTANT)

public:
    LibraryCommands(Services &services, Alerts &alerts, AppBus &bus, WorkspaceChooser &chooser, BackupPanel &backup,
        LibraryView &library, ProjectSheet &sheet);

    // The menus as they are now.
    Q_INVOKABLE QList<Choice> file();
    Q_INVOKABLE QList<Choice> edit();
    Q_INVOKABLE QList<Choice> workspace();

    Q_INVOKABLE QList<Choice> aboutWorkspace(); // for the foot of the sidebar

    QStringList shortcuts();
    Q_INVOKABLE void press(const QString &shortcut);

private:
    QList<Choice> all() { return file() + edit() + workspace(); }
    Choice inLibrary(Choice command) const;
    Choice newProject();
    Choice importMedia();
    Choice importFolder();
    Choice showSettings();
    Choice step(bool redo, QQuickItem *text);
    Choice forText(const QString &title, const QString &keys, const char *method, QQuickItem *text);

    Services &m_services;
    Alerts &m_alerts;
    AppBus &m_bus;
    WorkspaceChooser &m_chooser;
    BackupPanel &m_backup;
    LibraryView &m_library;
    ProjectSheet &m_sheet;
};
