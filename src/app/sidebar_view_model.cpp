/*
 * Fills the sidebar with places, pages and projects, and turns what is done there into calls on
 * the shell. The constructor builds the rows once, lights the current one and adds the archive and
 * delete entries to the shell's project actions, from which menu() takes its answer. Filter and
 * mode changes run updateSelected(), while changes in the store's work make the view read the
 * counts again. Deletion passes from its menu entry through askDeletion() to an alert, and the
 * project is removed when that is confirmed.
 */
#include "app/sidebar_view_model.h"

#include "gallery/gallery.h"
#include "shell/alerts.h"
#include "shell/pages.h"
#include "shell/project_actions.h"
#include "store/projects.h"

#include <algorithm>

SidebarViewModel::SidebarViewModel(
    const Shell &shell, Gallery &gallery, NavigationViewModel &navigation, ProjectSheetViewModel &sheet)
    : m_shell(shell)
    , m_drop(gallery.drop())
    , m_navigation(navigation)
    , m_sheet(sheet)
    , m_projects(shell.store, gallery.items(), ProjectList::Active)
    , m_archived(shell.store, gallery.items(), ProjectList::Archived)
{
    connect(&shell.state, &WorkspaceState::filterChanged, this, &SidebarViewModel::updateSelected);
    connect(&shell.state, &WorkspaceState::modeChanged, this, &SidebarViewModel::updateSelected);
    connect(&shell.store, &LibraryStore::workChanged, this, &SidebarViewModel::countsChanged);
    // These calls set the order of the rows: four places, the pages in the order the shell gives
    // them, then Trash. QML reads the list as CONSTANT, so it has to be complete here and stay as
    // it is.
    addPlace(Place::inbox, "tray");
    addPlace(Place::all, "square.grid.2x2");
    addPlace(Place::recent, "clock");
    addPlace(Place::favorites, "heart");
    for (const CentralPage *page : shell.pages.rows())
        m_places.append({.title = WorkspaceMode{page->mode}.title(),
            .symbol = QLatin1String(page->row->symbol),
            .location = WorkspaceMode{page->mode}.tag(),
            .isPage = true});
    addPlace(Place::trash, "trash");
    // Searches m_places, and therefore comes after they are filled.
    updateSelected();
    addProjectActions();
    shell.alerts.follow(*this);
}

void SidebarViewModel::addPlace(Place place, const char *symbol)
{
    m_places.append({place.title(), QLatin1String(symbol), place.text(), place.holdsItems()});
}

const CentralPage *SidebarViewModel::page(const QString &location) const
{
    const QList<const CentralPage *> pages = m_shell.pages.rows();
    // A page's location is the tag of its mode, the same text that the constructor put into its
    // row.
    const auto found =
        std::ranges::find(pages, location, [](const CentralPage *page) { return WorkspaceMode{page->mode}.tag(); });
    return found == pages.end() ? nullptr : *found;
}

// Gives one string for each row of m_places in the same order, so an index means the same row in
// both. Places, pages without a counter and counts of zero get an empty string, which keeps the
// later ones aligned.
QStringList SidebarViewModel::counts() const
{
    QStringList counts;
    for (const SidebarPlace &place : m_places) {
        const CentralPage *page = this->page(place.location);
        const int count = page && page->row->count ? page->row->count() : 0;
        counts.append(count > 0 ? QString::number(count) : QString());
    }
    return counts;
}

void SidebarViewModel::open(const QString &location)
{
    // Page tags are tried first; what matches none is read as a place or project.
    if (const CentralPage *page = this->page(location))
        m_shell.pages.open(*page);
    else
        m_shell.pages.changeLocation(Place::fromText(location));
}

void SidebarViewModel::updateSelected()
{
    const WorkspaceState &state = m_shell.state;
    // When the shown page has everywhere set, the filter's location doesn't describe what is seen,
    // so the mode's tag names the row instead.
    const QString selected = m_shell.pages.shown().everywhere ? state.mode().tag() : state.filter().location.text();
    if (std::exchange(m_selected, selected) == selected)
        return;
    Q_EMIT selectedChanged();
    const int project = m_projects.rowOf(selected);
    // The search covers pages as well as places, and both send a negative row. An archived project
    // isn't in m_projects, so it changes the selection without a call to bring a row into sight.
    if (project >= 0 || std::ranges::find(m_places, selected, &SidebarPlace::location) != m_places.end())
        Q_EMIT reached(project);
}

void SidebarViewModel::step(int offset)
{
    QStringList stops;
    // Pages are no stops: an offset of 1 goes from Favorites straight to Trash, then to the first
    // project. With three projects there are eight stops, and 1 from the last, index 7, gives 8
    // and does nothing.
    for (const Place place : {Place::inbox, Place::all, Place::recent, Place::favorites, Place::trash})
        stops.append(place.text());
    for (int row = 0; row < m_projects.count(); ++row)
        stops.append(m_projects.location(row));
    // Starts from the filter's location and not from the lit row, so with a page lit the step
    // counts from the location that the filter still holds. If that isn't among the stops, nothing
    // opens.
    const qsizetype from = stops.indexOf(m_shell.state.filter().location.text());
    const qsizetype to = from + offset;
    if (from >= 0 && to >= 0 && to < stops.size())
        open(stops[to]);
}

bool SidebarViewModel::renameProject()
{
    const Project *project = m_navigation.currentProject();
    if (project)
        m_sheet.openForRenaming(project->id);
    return project;
}

QList<Choice> SidebarViewModel::menu(const QString &location)
{
    // A location that names no project gives the null id, and without a record the menu is empty.
    const QUuid id = Place::fromText(location).projectID().value_or(QUuid());
    const Project *project = m_shell.store.tables().projects.record(id);
    return project ? m_shell.projectActions.menu(*project) : QList<Choice>();
}

void SidebarViewModel::addProjectActions()
{
    m_shell.projectActions.add(ProjectMenu::archive, [this](const Project &project) {
        // Copied when the entry is made, so that its title and its action agree whatever happens
        // to the project until it is chosen.
        const bool archived = project.archived;
        return Choice{.title = archived ? u"Unarchive Project"_s : u"Archive Project"_s,
            .action = [=, this, id = project.id] { attempt([&] { m_shell.projects.archiveProject(id, !archived); }); }};
    });
    m_shell.projectActions.add(ProjectMenu::remove, [this](const Project &project) -> std::optional<Choice> {
        // A project has to be archived before deletion is offered. For others the empty optional
        // stands for no entry.
        if (!project.archived)
            return {};
        return Choice{.title = u"Delete Project…"_s,
            .action = [this, id = project.id] { askDeletion(id); },
            .enabled = !m_shell.store.isBusy(),
            .destructive = true};
    });
}

void SidebarViewModel::askDeletion(const QUuid &projectID)
{
    // The project may have gone since the menu was made. Its record is needed just for the name;
    // the action below keeps the id.
    const Project *project = m_shell.store.tables().projects.record(projectID);
    if (!project)
        return;
    const auto remove = [this, projectID] {
        // Read when deletion is confirmed but before it begins, since afterwards the filter may no
        // longer point to the project. Trash is opened only if the project was the location then.
        const bool shown = m_shell.state.filter().location == Place(projectID);
        run(m_shell.projects.deleteArchivedProject(projectID), [this, shown] {
            if (shown)
                m_shell.pages.changeLocation(Place::trash);
        });
    };
    m_shell.alerts.ask({u"Delete “%1”?"_s.arg(project->name),
        u"The project will be removed. Its media and contact sheets will move to Trash, where you can restore them "
        "to Inbox. Saved reference groups will become Global References. Use Edit → Undo to restore the project "
        "during this session."_s,
        {{.title = u"Cancel"_s, .action = [] {}}, {.title = u"Delete Project"_s, .action = remove, .destructive = true}}});
}

void SidebarViewModel::receive(const QList<QUrl> &files, const QString &location)
{
    run(m_drop.receive(files, Place::fromText(location)));
}
