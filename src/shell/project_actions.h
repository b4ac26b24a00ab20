#pragma once

#include "shell/menu_order.h"

#include <map>
#include <optional>

struct Project;

// The menu of a project in the sidebar. A feature adds each of its entries once:
//
//   shell.projectActions.add(ProjectMenu::rename, [this](const Project &project) { … });
//
// The function is asked each time the menu opens, and returns nothing where the entry doesn't suit the project. A choice that
// acts later keeps the id, since the project may be gone by then.
class ProjectActions {
public:
    using Offer = std::function<std::optional<Choice>(const Project &project)>;

    void add(ProjectMenu name, Offer offer) { m_offers.emplace(name, std::move(offer)); }
    QList<Choice> menu(const Project &project) const;

private:
    std::multimap<ProjectMenu, Offer> m_offers;
};
