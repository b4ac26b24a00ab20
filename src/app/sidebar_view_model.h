#pragma once

#include "app/navigation_view_model.h"
#include "app/project_list.h"
#include "app/project_sheet_view_model.h"
#include "ui/choice.h"

class Gallery;
class MediaDrop;

// A place in the window that is no project, or a page of its own.
struct SidebarPlace {
    Q_GADGET
    QML_VALUE_TYPE(sidebarPlace)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(QString location MEMBER location)
    Q_PROPERTY(bool takesFiles MEMBER takesFiles)
    Q_PROPERTY(bool isPage MEMBER isPage)

public:
    QString title;
    QString symbol;
    QString location;
    bool takesFiles = false;
    bool isPage = false;
};

// The places and projects beside the gallery. Its view knows them by their `Place::text()`, as `location`.
class SidebarViewModel : public ViewModel {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QList<SidebarPlace> places READ places CONSTANT)
    Q_PROPERTY(QStringList counts READ counts NOTIFY countsChanged) // beside the places; mostly empty
    Q_PROPERTY(ProjectList *projects READ projects CONSTANT)
    Q_PROPERTY(ProjectList *archived READ archived CONSTANT)
    Q_PROPERTY(QString selected READ selected NOTIFY selectedChanged) // the location whose row is lit, if there is one

public:
    SidebarViewModel(const Shell &shell, Gallery &gallery, NavigationViewModel &navigation, ProjectSheetViewModel &sheet);

    const QList<SidebarPlace> &places() const { return m_places; }
    QStringList counts() const;
    ProjectList *projects() { return &m_projects; }
    ProjectList *archived() { return &m_archived; }
    const QString &selected() const { return m_selected; }

    Q_INVOKABLE void open(const QString &location);
    Q_INVOKABLE void step(int offset); // goes through places and projects; at the ends nothing happens
    Q_INVOKABLE void newProject() { m_sheet.openForNew(); }
    Q_INVOKABLE bool renameProject(); // offers to rename the shown project; returns false in other places
    Q_INVOKABLE QList<Choice> menu(const QString &location);
    Q_INVOKABLE void receive(const QList<QUrl> &files, const QString &location);

Q_SIGNALS:
    void selectedChanged();
    void countsChanged();
    void reached(int project); // this project's row should be in sight now; -1 stands for the places

private:
    void addPlace(Place place, const char *symbol);
    const CentralPage *page(const QString &location) const; // null for a place or project
    void updateSelected();
    void addProjectActions();
    void askDeletion(const QUuid &projectID);

    const Shell &m_shell;
    MediaDrop &m_drop;
    NavigationViewModel &m_navigation;
    ProjectSheetViewModel &m_sheet;
    ProjectList m_projects;
    ProjectList m_archived;
    QList<SidebarPlace> m_places;
    QString m_selected;
};
