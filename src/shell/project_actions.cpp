/*
 * Asks each offer about the project, in menu order, and leaves the lines between entries to
 * grouped().
 */
#include "shell/project_actions.h"

QList<Choice> ProjectActions::menu(const Project &project) const
{
    QList<std::pair<int, Choice>> choices;
    for (const auto &[name, offer] : m_offers) {
        if (const std::optional<Choice> choice = offer(project))
            choices.append({int(name), *choice});
    }
    return grouped(choices);
}
