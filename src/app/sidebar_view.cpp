/*
 * Keeps a sidebar of fixed places and projects in step with the workspace state, and carries out
 * what is done there. Locations tie it together: strings that are either a place's own word or a
 * project's id. A change of filter or mode runs updateSelected(), which finds the location to
 * light and signals just when it differs from the last.
 */
#include "app/sidebar_view.h"

#include "base/text.h"

#include <algorithm>

SidebarView::SidebarView(Services &services, LibraryView &library, ProjectSheet &sheet)
    : m_services(services)
    , m_library(library)
    , m_sheet(sheet)
    , m_projects(services.store, services.items, false)
    , m_archived(services.store, services.items, true)
{
    connect(&services.state, &WorkspaceState::filterChanged, this, &SidebarView::updateSelected);
    connect(&services.state, &WorkspaceState::modeChanged, this, &SidebarView::updateSelected);
    updateSelected();
}

const QList<SidebarPlace> &SidebarView::places()
{
    static const QList<SidebarPlace> places{
        {QStringLiteral("Inbox"), QStringLiteral("tray"), QStringLiteral("inbox"), true},
        {QStringLiteral("All Media"), QStringLiteral("square.grid.2x2"), QStringLiteral("all")},
        {QStringLiteral("Recent"), QStringLiteral("clock"), QStringLiteral("recent")},
        {QStringLiteral("Favorites"), QStringLiteral("heart"), QStringLiteral("favorites")},
        {QStringLiteral("Trash"), QStringLiteral("trash"), QStringLiteral("trash")},
    };
    return places;
}

void SidebarView::updateSelected()
{
    // In these modes no row is lit, although the filter still holds a location.
    static constexpr WorkspaceMode::Kind ofNoPlace[] = {
        WorkspaceMode::activity, WorkspaceMode::costs, WorkspaceMode::savedReferences};
    const bool lit = std::ranges::find(ofNoPlace, m_services.state.mode().kind) == std::end(ofNoPlace);
    const QString selected = lit ? m_services.state.filter().location : QString();
    // Stores the new value and compares the old one, so a filter change that leaves the location
    // alone ends here.
    if (std::exchange(m_selected, selected) == selected)
        return;
    Q_EMIT selectedChanged();
    // A fixed place sends its negative row on. A location that is neither a place nor in
    // m_projects sends nothing.
    const int project = m_projects.rowOf(selected);
    if (project >= 0 || std::ranges::find(places(), selected, &SidebarPlace::location) != places().end())
        Q_EMIT reached(project);
}

void SidebarView::step(int offset)
{
    // The places come first, then the rows of m_projects. With two projects there are seven stops:
    // from Trash at index 4, an offset of 1 opens the first project, while -1 from Inbox gives -1
    // and does nothing.
    QStringList stops;
    for (const SidebarPlace &place : places())
        stops.append(place.location);
    for (int row = 0; row < m_projects.count(); ++row)
        stops.append(m_projects.location(row));
    const qsizetype from = stops.indexOf(m_services.state.filter().location);
    const qsizetype to = from + offset;
    // Without the check of from, an unlisted location, index -1, would step forward to 0 and open
    // Inbox.
    if (from >= 0 && to >= 0 && to < stops.size())
        open(stops[to]);
}

bool SidebarView::renameProject()
{
    const Project *project = m_library.currentProject();
    if (project)
        m_sheet.openForRenaming(*project);
    return project;
}

QList<Choice> SidebarView::menu(const QString &location)
{
    // Text that is no id becomes the null id, and without a record for it the menu stays empty.
    const QUuid id = uuidFrom(location).value_or(QUuid());
    const Project *project = m_services.store.tables().projects.record(id);
    if (!project)
        return {};
    // Holds the id and looks the project up again, because the record may be gone or changed once
    // the entry is chosen.
    const auto rename = [this, id] {
        if (const Project *project = m_services.store.tables().projects.record(id))
            m_sheet.openForRenaming(*project);
    };
    // Copied as the menu is made, so that the title and the action agree even if the project
    // changes while the menu is open.
    const bool archived = project->archived;
    return {{.title = QStringLiteral("Rename Project…"), .action = rename},
        {.title = archived ? QStringLiteral("Unarchive Project") : QStringLiteral("Archive Project"),
            .action = [=, this] { attempt([&] { m_services.projects.archiveProject(id, !archived); }); }}};
}

void SidebarView::receive(const QList<QUrl> &files, const QString &location)
{
    run(m_services.drop.receive(files, location));
}
