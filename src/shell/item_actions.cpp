/*
 * Keeps what features can do with items, sorted by menu place, and asks each offer afresh whenever
 * a menu, a row of buttons or a press needs it. The number from add() leads from a button back to
 * its action. Panels opened from a menu or a button both go through openPanel().
 */
#include "shell/item_actions.h"

#include "store/library_store.h"
#include "store/workspace_state.h"

#include <algorithm>

int ItemActions::add(ItemMenu name, ActionPlaces places, Offer offer, const std::optional<Panel> &panel)
{
    // The count before insertion serves as the number: the first action gets 0, the third 2.
    // Nothing is removed from the map, so numbers stay unique.
    const int id = int(m_actions.size());
    m_actions.emplace(name, Action{id, places, std::move(offer), panel});
    return id;
}

QList<Choice> ItemActions::menu(const ItemTargets &items)
{
    QList<std::pair<int, Choice>> choices;
    for (const auto &[name, action] : m_actions) {
        std::optional<Choice> choice = action.places & ActionPlace::menu ? action.offer(items) : std::nullopt;
        if (!choice)
            continue;
        choice->symbol.clear();
        // Replaces whatever the offer would have done. It captures the id, as the reference to the
        // clicked item may be dead when the entry is chosen.
        if (action.panel)
            choice->action = [this, action = action.id, id = items.clicked.id] { openPanel(action, id); };
        choices.append({int(name), *choice});
    }
    return grouped(choices);
}

QList<ActionButton> ItemActions::buttons(const ItemTargets &items) const
{
    QList<ActionButton> buttons;
    for (const auto &[name, action] : m_actions) {
        if (!(action.places & items.place))
            continue;
        if (const std::optional<Choice> choice = action.offer(items)) {
            buttons.append({action.id, items.place, choice->title, choice->symbol, choice->tip, choice->enabled,
                !choice->choices.isEmpty()});
        }
    }
    return buttons;
}

QList<Choice> ItemActions::press(int id, const ItemTargets &items)
{
    const Action &pressed = action(id);
    const std::optional<Choice> choice = pressed.offer(items);
    // The offer is asked again, since the answer may have changed after the button was drawn.
    if (!choice || !choice->enabled)
        return {};
    if (pressed.panel) {
        if (m_panels.action() == id)
            m_panels.close();
        else
            openPanel(id, items.clicked.id);
    } else if (choice->choices.isEmpty()) {
        choice->choose();
    }
    return choice->choices;
}

void ItemActions::openPanel(int id, const QUuid &itemID)
{
    const Asset *item = m_store.tables().assets.record(itemID);
    if (!item)
        return;
    m_state.inspect(*item);
    Q_EMIT inspectorAsked();
    // The action must have been added with a panel; menu() and press() check that before they lead
    // here.
    const Panel &panel = *action(id).panel;
    m_panels.open(id, panel.file, panel.make(itemID));
}

const ItemActions::Action &ItemActions::action(int id) const
{
    // A linear search, because the map is sorted by place. The number must come from add(), as
    // there is no result for an unknown one.
    return std::ranges::find_if(m_actions, [id](const auto &each) { return each.second.id == id; })->second;
}
