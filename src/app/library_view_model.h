#pragma once

#include "composer/composer_state.h"
#include "shell/services.h"
#include "ui/choice.h"
#include "ui/view_model.h"

// The library window while a workspace is open: where it is, and the way to other places.
class LibraryViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QString title READ title NOTIFY titleChanged)
    Q_PROPERTY(QList<Choice> tabs READ tabs NOTIFY tabsChanged) // the tabs of the central column
    Q_PROPERTY(bool viewingGallery READ viewingGallery NOTIFY modeChanged)
    Q_PROPERTY(bool viewingReferences READ viewingReferences NOTIFY modeChanged)
    Q_PROPERTY(bool sidebarVisible READ sidebarVisible WRITE setSidebarVisible NOTIFY columnsChanged)

public:
    LibraryViewModel(Services &services, ComposerState &composer);

    QString title() const { return m_title; } // the name of the place that is shown
    const Project *currentProject() const;    // null when the place is no project
    void changeLocation(const Place &location);

    QList<Choice> tabs();
    bool viewingGallery() const { return m_services.state.mode().isGallery(); }
    bool viewingReferences() const { return m_services.state.mode().isReferences(); }
    Q_INVOKABLE void addReference(); // opens the editor for a new one, which belongs to the project whose references show

    bool sidebarVisible() const { return m_services.state.sidebarVisible(); }
    void setSidebarVisible(bool visible) { m_services.state.setSidebarVisible(visible); }

Q_SIGNALS:
    void titleChanged();
    void modeChanged();
    void tabsChanged();
    void columnsChanged();

private:
    Choice tab(WorkspaceMode::Kind kind);
    bool hasTrashedSheets() const;
    bool offers(WorkspaceMode::Kind tab) const;
    void updateTabs();
    void updateTitle();
    void followSearch();

    Services &m_services;
    ComposerState &m_composer;
    QList<WorkspaceMode::Kind> m_tabs;
    WorkspaceMode::Kind m_tab = WorkspaceMode::gallery; // under which the window shows what it shows
    QString m_title;
    QString m_search;
};
