#include "app/navigation_view_model.h"

#include "shell/commands.h"
#include "shell/pages.h"
#include "store/library_store.h"

NavigationViewModel::NavigationViewModel(const Shell &shell)
    : m_shell(shell)
{
    const WorkspaceState &state = shell.state;
    connect(&state, &WorkspaceState::filterChanged, this, &NavigationViewModel::updateTitle);
    connect(&state, &WorkspaceState::modeChanged, this, &NavigationViewModel::updateTitle);
    connect(&state, &WorkspaceState::modeChanged, this, &NavigationViewModel::modeChanged);
    connect(&state, &WorkspaceState::modeChanged, this, &NavigationViewModel::updateTabs);
    connect(&state, &WorkspaceState::filterChanged, this, &NavigationViewModel::updateTabs);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &NavigationViewModel::updateTitle);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, &NavigationViewModel::updateTabs);
    connect(&shell.store, &LibraryStore::workspaceChanged, this, [this] {
        m_sidebarVisible = true;
        Q_EMIT sidebarVisibleChanged();
    });
    connect(&shell.store, &LibraryStore::changed, this, [this](const Changes &changes) {
        updateTabs();
        if (!(changes.tables() & LibraryTable::projects))
            return;
        if (m_shell.state.filter().location.projectID() && !currentProject()) // its creation was undone, say
            m_shell.pages.changeLocation(Place::inbox);
        updateTitle();
    });
    updateTitle();
    updateTabs();
    for (const CentralPage *page : shell.pages.tabs()) {
        if (!page->tab->keys.isEmpty()) {
            shell.commands.add(WorkspaceMenu::tabs, [this, page] {
                const Choice tab = this->tab(*page);
                return Choice{.title = tab.title, .action = tab.action, .keys = tab.keys};
            });
        }
    }
}

const Project *NavigationViewModel::currentProject() const
{
    const auto id = m_shell.state.filter().location.projectID();
    return id ? m_shell.store.tables().projects.record(*id) : nullptr;
}

void NavigationViewModel::updateTitle()
{
    QString title = m_shell.pages.shown().title;
    if (title.isEmpty())
        title = currentProject() ? currentProject()->name : m_shell.state.filter().location.title();
    if (std::exchange(m_title, title) != title)
        Q_EMIT titleChanged();
}

void NavigationViewModel::updateTabs()
{
    const CentralPage *lit = &m_shell.pages.lit();
    QList<const CentralPage *> tabs = m_shell.pages.tabs();
    tabs.removeIf([lit](const CentralPage *page) { return page != lit && page->tab->offered && !page->tab->offered(); });
    const bool same = lit == m_lit && tabs == m_tabs;
    m_lit = lit;
    m_tabs = tabs;
    if (!same)
        Q_EMIT tabsChanged();
}

QList<Choice> NavigationViewModel::tabs()
{
    QList<Choice> tabs;
    for (const CentralPage *page : m_tabs)
        tabs.append(tab(*page));
    return tabs;
}

Choice NavigationViewModel::tab(const CentralPage &page)
{
    const auto open = [this, &page] {
        // What is the same in every place isn't left by the tab under which it stands.
        if (&page != m_lit || !m_shell.pages.shown().everywhere)
            m_shell.pages.open(page);
    };
    return {.title = WorkspaceMode{page.mode}.title(),
        .action = open,
        .selected = &page == m_lit,
        .symbol = QLatin1String(page.tab->symbol),
        .keys = page.tab->keys};
}
