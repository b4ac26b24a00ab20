/*
 * Derives the window's title and its row of tabs from the workspace state, the projects and the
 * central pages. Signals from the state and the store lead to updateTitle() and updateTabs(),
 * which keep the last result and emit only when it changes; tabs() then builds choices from the
 * kept list. changeLocation() drives the state in the other direction and also tells the composer
 * which project it is in. Services, composer and pages are held by reference or pointer and must
 * outlive this object.
 */
#include "app/library_view_model.h"

LibraryViewModel::LibraryViewModel(Services &services, ComposerState &composer)
    : m_services(services)
    , m_composer(composer)
{
    const WorkspaceState &state = services.state;
    connect(&state, &WorkspaceState::filterChanged, this, &LibraryViewModel::updateTitle);
    connect(&state, &WorkspaceState::modeChanged, this, &LibraryViewModel::updateTitle);
    connect(&state, &WorkspaceState::modeChanged, this, &LibraryViewModel::modeChanged);
    connect(&state, &WorkspaceState::modeChanged, this, &LibraryViewModel::updateTabs);
    connect(&state, &WorkspaceState::filterChanged, this, &LibraryViewModel::updateTabs);
    connect(&services.store, &LibraryStore::workspaceChanged, this, &LibraryViewModel::updateTitle);
    connect(&services.store, &LibraryStore::workspaceChanged, this, &LibraryViewModel::updateTabs);
    connect(&services.store, &LibraryStore::workspaceChanged, this, [this] {
        m_sidebarVisible = true;
        Q_EMIT sidebarVisibleChanged();
    });
    connect(&services.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        // Comes before the check for projects, because a page's offered() may depend on other
        // tables.
        updateTabs();
        if (!(changes.tables() & LibraryTable::projects))
            return;
        if (m_services.state.filter().location.projectID() && !currentProject()) // its creation was undone, say
            changeLocation(Place::inbox);
        updateTitle();
    });
    updateTitle();
    updateTabs();
    for (const CentralPage *page : services.pages.tabs()) {
        // Only tabs with keys get a menu entry. The entry calls tab() anew each time it is built
        // and leaves out the selected mark and the symbol.
        if (!page->tab->keys.isEmpty()) {
            services.commands.add(WorkspaceMenu::tabs, [this, page] {
                const Choice tab = this->tab(*page);
                return Choice{.title = tab.title, .action = tab.action, .keys = tab.keys};
            });
        }
    }
}

const Project *LibraryViewModel::currentProject() const
{
    const auto id = m_services.state.filter().location.projectID();
    return id ? m_services.store.tables().projects.record(*id) : nullptr;
}

void LibraryViewModel::updateTitle()
{
    QString title = m_services.pages.shown().title;
    // A page's own title wins; the project or place names the window only when the page has none.
    if (title.isEmpty())
        title = currentProject() ? currentProject()->name : m_services.state.filter().location.title();
    if (std::exchange(m_title, title) != title)
        Q_EMIT titleChanged();
}

void LibraryViewModel::changeLocation(const Place &location)
{
    WorkspaceState &state = m_services.state;
    // Taken before filter and mode change, as that may alter which page is lit.
    const CentralPage &before = m_services.pages.lit();
    GalleryFilter filter = state.filter().cleared();
    filter.location = location;
    state.setFilter(filter);
    // A page that lists the contents of a place stays open in the new one; otherwise the default
    // mode takes over.
    state.setMode(before.listsPlace && before.listsPlace() ? WorkspaceMode{before.mode} : WorkspaceMode());
    state.select({}, std::nullopt);
    // An id without a project record isn't passed on.
    m_composer.setProjectID(currentProject() ? location.projectID() : std::nullopt);
}

void LibraryViewModel::updateTabs()
{
    const CentralPage *lit = &m_services.pages.lit();
    QList<const CentralPage *> tabs = m_services.pages.tabs();
    // The lit tab stays even if its page isn't offered now, so what the window shows keeps its
    // tab. A page without offered() is always kept.
    tabs.removeIf([lit](const CentralPage *page) { return page != lit && page->tab->offered && !page->tab->offered(); });
    const bool same = lit == m_lit && tabs == m_tabs;
    m_lit = lit;
    m_tabs = tabs;
    if (!same)
        Q_EMIT tabsChanged();
}

QList<Choice> LibraryViewModel::tabs()
{
    QList<Choice> tabs;
    for (const CentralPage *page : m_tabs)
        tabs.append(tab(*page));
    return tabs;
}

Choice LibraryViewModel::tab(const CentralPage &page)
{
    // Whether the page is lit is checked when the action runs, not when the choice was built.
    const auto open = [this, &page] {
        // What is the same in every place isn't left by the tab under which it stands.
        if (&page != m_lit || !m_services.pages.shown().everywhere)
            m_services.pages.open(page);
    };
    return {.title = WorkspaceMode{page.mode}.title(),
        .action = open,
        .selected = &page == m_lit,
        .symbol = QLatin1String(page.tab->symbol),
        .keys = page.tab->keys};
}
