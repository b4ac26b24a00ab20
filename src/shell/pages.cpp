/*
 * Works out which page the library window's middle and the settings window show. CentralPages
 * stores no current page: it looks up the mode of WorkspaceState among the pages added, and passes
 * on modeChanged as its own changed. Opening a page or place therefore means changing that state.
 * SettingsTabs remembers a title instead and derives the index from it.
 */
#include "shell/pages.h"

#include <algorithm>

PageSearch::PageSearch(const LibraryStore &store)
{
    connect(&store, &LibraryStore::workspaceChanged, this, [this] { setText({}); });
}

void PageSearch::setText(const QString &text)
{
    if (std::exchange(m_text, text) != text)
        Q_EMIT changed();
}

CentralPages::CentralPages(WorkspaceState &state)
    : m_state(state)
{
    connect(&state, &WorkspaceState::modeChanged, this, &Pages::changed);
}

void CentralPages::add(const CentralPage &page)
{
    m_modes.insert_or_assign(page.mode, page);
    // Modes with an equal page share one index, so switching between them doesn't change
    // current().
    if (!m_pages.contains(page.page))
        m_pages.append(page.page);
    // Several modes may share one PageSearch. The unique connection keeps a change of its text
    // from being announced once for each of them.
    if (page.search.text)
        connect(page.search.text, &PageSearch::changed, this, &CentralPages::searchChanged, Qt::UniqueConnection);
}

const CentralPage &CentralPages::of(WorkspaceMode::Kind mode) const
{
    // Static, so that the returned reference stays valid after the call.
    static const CentralPage none{};
    const auto found = m_modes.find(mode);
    return found == m_modes.end() ? none : found->second;
}

const CentralPage &CentralPages::lit() const
{
    const CentralPage &page = shown();
    return page.under ? of(page.under()) : page;
}

int CentralPages::current() const
{
    return int(m_pages.indexOf(shown().page));
}

template<class Entry>
static QList<const CentralPage *> having(
    std::optional<Entry> CentralPage::*entry, const std::map<WorkspaceMode::Kind, CentralPage> &modes)
{
    QList<const CentralPage *> pages;
    for (const auto &[mode, page] : modes) {
        if (page.*entry)
            pages.append(&page);
    }
    // Each page here has the entry, so it can be dereferenced. Pages of equal rank may come in
    // either order, as this sort isn't stable.
    std::ranges::sort(pages, {}, [entry](const CentralPage *page) { return (page->*entry)->rank; });
    return pages;
}

QList<const CentralPage *> CentralPages::tabs() const
{
    return having(&CentralPage::tab, m_modes);
}

QList<const CentralPage *> CentralPages::rows() const
{
    return having(&CentralPage::row, m_modes);
}

QList<Page> CentralPages::buttons() const
{
    QList<Page> buttons;
    for (const auto &[mode, page] : m_modes) {
        if (page.button.view)
            buttons.append(page.button);
    }
    return buttons;
}

void CentralPages::open(const CentralPage &page)
{
    m_state.setMode({page.mode});
    if (!page.keepsSelection)
        m_state.select({}, std::nullopt);
}

void CentralPages::changeLocation(const Place &location)
{
    // Taken before the state changes, because lit() follows the mode.
    const CentralPage &before = lit();
    GalleryFilter filter = m_state.filter().cleared();
    filter.location = location;
    m_state.setFilter(filter);
    // Asked after the new filter is set, so listsPlace() can judge the new place. If it says no,
    // or the page has no such function, the default mode follows.
    m_state.setMode(before.listsPlace && before.listsPlace() ? WorkspaceMode{before.mode} : WorkspaceMode());
    m_state.select({}, std::nullopt);
    Q_EMIT locationChanged(location);
}

void CentralPages::openSequence(const ClipSequence &sequence)
{
    m_state.openSequence(sequence);
    Q_EMIT locationChanged(m_state.filter().location);
}

void SettingsTabs::add(const Tab &tab)
{
    m_tabs.append(tab);
    // Tabs of equal rank keep the order in which they were added.
    std::stable_sort(m_tabs.begin(), m_tabs.end(), [](const Tab &a, const Tab &b) { return a.rank < b.rank; });
}

void SettingsTabs::setOffered(const QString &title, bool offered)
{
    for (Tab &tab : m_tabs) {
        if (tab.title == title && std::exchange(tab.offered, offered) != offered)
            return Q_EMIT changed();
    }
}

void SettingsTabs::show(const QString &title)
{
    if (!title.isEmpty()) {
        m_chosen = title;
        Q_EMIT changed();
    }
    Q_EMIT asked();
}

QList<Choice> SettingsTabs::tabs()
{
    const int shown = current();
    QList<Choice> choices;
    // The index counts tabs that aren't offered, too, so that it matches current() and pages().
    for (int i = 0; i < m_tabs.size(); ++i) {
        const Tab &tab = m_tabs[i];
        if (tab.offered) {
            choices.append({.title = tab.title,
                .action = [this, title = tab.title] { show(title); },
                .selected = i == shown,
                .symbol = tab.symbol});
        }
    }
    return choices;
}

QList<Page> SettingsTabs::pages() const
{
    QList<Page> pages;
    for (const Tab &tab : m_tabs)
        pages.append(tab.page);
    return pages;
}

int SettingsTabs::current() const
{
    int found = -1;
    for (int i = 0; i < m_tabs.size(); ++i) {
        // The first offered tab is the fallback, and the chosen one replaces it if it is offered.
        // With A, B, C and C chosen, this gives 2, or 0 while C isn't offered. Without an offered
        // tab it stays -1.
        if (m_tabs[i].offered && (found < 0 || m_tabs[i].title == m_chosen))
            found = i;
    }
    return found;
}
