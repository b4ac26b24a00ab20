#include "shell/commands.h"

#include "store/library_store.h"

void Commands::add(MenuPlace place, std::function<Choice()> entry, Needs needs)
{
    m_menus[place.index()].emplace(std::visit([](auto name) { return int(name); }, place), [=, this] {
        Choice choice = entry();
        if (needs == Needs::workspace && !m_store.library())
            choice.enabled = false;
        if (place.index() == AboutWorkspace)
            choice.keys.clear(); // the menu bar tells them
        return choice;
    });
}

QList<Choice> Commands::menu(Menu menu) const
{
    QList<std::pair<int, Choice>> choices;
    for (const auto &[place, entry] : m_menus[menu])
        choices.append({place, entry()});
    return grouped(choices);
}

QStringList Commands::shortcuts() const
{
    QStringList shortcuts;
    for (const Choice &command : menuBar()) {
        if (!command.keys.isEmpty())
            shortcuts.append(command.keys);
    }
    return shortcuts;
}

void Commands::press(const QString &shortcut) const
{
    for (const Choice &command : menuBar()) {
        if (command.keys == shortcut && command.enabled)
            return command.choose();
    }
}
