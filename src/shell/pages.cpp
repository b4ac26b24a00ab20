#include "shell/pages.h"

#include <algorithm>

CentralPages::CentralPages(const WorkspaceState &state)
    : m_state(state)
{
    connect(&state, &WorkspaceState::modeChanged, this, &Pages::changed);
}

void CentralPages::add(const QList<WorkspaceMode::Kind> &modes, const Page &page)
{
    for (const WorkspaceMode::Kind mode : modes)
        m_indexes.insert(mode, int(m_pages.size()));
    m_pages.append(page);
}

void SettingsTabs::add(const Tab &tab)
{
    m_tabs.append(tab);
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
        if (m_tabs[i].offered && (found < 0 || m_tabs[i].title == m_chosen))
            found = i;
    }
    return found;
}
