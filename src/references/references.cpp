/*
 * Sets up two pages that share one browser, for the references of a project and for the global
 * ones, and adds the editor as a sheet. Mode, filter and the switch for global references all lead
 * to follow, which hands the browser its new scope.
 */
#include "references/references.h"

#include "shell/sheets.h"

References::References(const Shell &shell, const GalleryModel &items)
    : m_shell(shell)
    , m_items(items)
{
    connect(&shell.state, &WorkspaceState::modeChanged, this, &References::follow);
    connect(&shell.state, &WorkspaceState::filterChanged, this, &References::follow);
    connect(&m_search, &PageSearch::changed, this, [this] { m_browser.setSearch(m_search.text()); });
    // The choice to include global references doesn't carry over to another workspace.
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] { setIncludeGlobal(false); });
    addPages();
    shell.sheets.add({"References/SavedReferenceEditor", &m_editor});
}

void References::addPages()
{
    CentralPage page{.mode = WorkspaceMode::projectReferences,
        .page = {"References/SavedReferenceBrowser", &m_browser},
        .keepsSelection = false,
        .search = {.placeholder = u"Search references"_s, .text = &m_search},
        .actions = {{.title = u"Add New Reference"_s, .action = [this] { m_browser.add(); }, .symbol = u"plus"_s}}};
    // Copied before the tab and the switch are set, so that the global page has neither. What both
    // pages need belongs above this line.
    CentralPage global = page;
    page.tab = {.rank = 40, .symbol = "person.crop.rectangle.stack", .offered = [this] { return currentProject(); }};
    page.controls = {"References/IncludeGlobalSwitch", this};
    m_shell.pages.add(page);
    global.mode = WorkspaceMode::savedReferences;
    global.under = [] { return WorkspaceMode::projectReferences; };
    global.row = {.rank = 20, .symbol = "person.crop.rectangle.stack"};
    global.title = WorkspaceMode{global.mode}.title();
    global.everywhere = true;
    m_shell.pages.add(global);
}

const Project *References::currentProject() const
{
    // A place without a project is looked up by a null id, which must not be the id of any
    // project.
    return m_shell.store.tables().projects.record(m_shell.state.filter().location.projectID().value_or(QUuid()));
}

void References::setIncludeGlobal(bool include)
{
    // Must be set before follow, which reads it for the scope.
    m_includeGlobal = include;
    follow();
    Q_EMIT changed();
}

void References::follow()
{
    const Project *project = currentProject();
    m_browser.setScope({.ofProject = m_shell.state.mode().kind == WorkspaceMode::projectReferences,
        .projectID = project ? std::optional(project->id) : std::nullopt,
        .withGlobal = m_includeGlobal});
}
