/*
 * Sets an empty choice as a line where the hundreds change: places 2, 100, 101 get one, after 2.
 */
#include "shell/menu_order.h"

QList<Choice> grouped(const QList<std::pair<int, Choice>> &choices)
{
    QList<Choice> menu;
    int group = 0;
    for (const auto &[place, choice] : choices) {
        // The exchange stands first so that the group is noted even while the menu is empty.
        if (std::exchange(group, place / 100) != place / 100 && !menu.isEmpty())
            menu.append(Choice());
        menu.append(choice);
    }
    return menu;
}
