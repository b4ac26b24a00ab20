#include "shell/commands.h"

#include "store/library_store.h"

template<class Entries, class... Arguments>
static QList<Choice> choicesOf(const Entries &entries, const Arguments &...arguments)
{
    QList<Choice> all;
    int group = 0;
    for (const auto &[rank, entry] : entries) {
        const QList<Choice> choices = entry(arguments...);
        if (choices.isEmpty())
            continue;
        if (std::exchange(group, rank / 100) != rank / 100 && !all.isEmpty())
            all.append(Choice());
        all += choices;
    }
    return all;
}

void Commands::add(Menu menu, int rank, std::function<Choice()> entry, Needs needs)
{
    m_menus[menu].emplace(rank, [=, this] {
        Choice choice = entry();
        if (needs == Needs::workspace && !m_store.library())
            choice.enabled = false;
        if (menu == AboutWorkspace)
            choice.keys.clear(); // the menu bar tells them
        return QList{choice};
    });
}

void Commands::addForItems(int rank, std::function<QList<Choice>(const ItemTargets &)> entry)
{
    m_itemMenu.emplace(rank, std::move(entry));
}

void Commands::addForInspected(Offer offer, int rank, std::function<QList<Choice>(const Asset &)> entry)
{
    m_offers[offer].emplace(rank, std::move(entry));
}

QList<Choice> Commands::offers(Offer offer, const Asset &asset) const
{
    QList<Choice> all;
    for (const auto &[rank, entry] : m_offers[offer])
        all += entry(asset);
    return all;
}

QList<Choice> Commands::menu(Menu menu) const
{
    return choicesOf(m_menus[menu]);
}

QList<Choice> Commands::itemMenu(const ItemTargets &targets) const
{
    return choicesOf(m_itemMenu, targets);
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
