#pragma once

#include "shell/action_panels.h"
#include "shell/menu_order.h"
#include "ui/choice.h"

#include <QUuid>

#include <map>

class LibraryStore;
struct Asset;

// Where the window offers what can be done with items.
enum class ActionPlace {
    menu = 1,           // of an item
    tool = 2,           // the inspector's buttons
    link = 4,           // quieter ones below them
    itemStrip = 8,      // below the item that is shown full size
    selectionStrip = 16 // below the gallery, for the selected items
};
Q_DECLARE_FLAGS(ActionPlaces, ActionPlace)
Q_DECLARE_OPERATORS_FOR_FLAGS(ActionPlaces)

// What an action is asked about. A choice that acts later keeps ids, since the row may be gone by then.
struct ItemTargets {
    const Asset &clicked;
    QList<QUuid> ids; // the whole selection, newest first, if the clicked item belongs to it; else that item alone
    ActionPlace place = ActionPlace::menu;
};

// An action as a button.
struct ActionButton {
    Q_GADGET
    QML_VALUE_TYPE(actionButton)
    Q_PROPERTY(int action MEMBER id)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(QString tip MEMBER tip)
    Q_PROPERTY(bool enabled MEMBER enabled)
    Q_PROPERTY(bool opensMenu MEMBER opensMenu)

public:
    int id = -1; // of the action
    ActionPlace place = ActionPlace::tool;
    QString title;
    QString symbol;
    QString tip;
    bool enabled = true;
    bool opensMenu = false;
    bool operator==(const ActionButton &) const = default;
};

// What can be done with items. A feature adds each of its actions once, and tells where it is offered:
//
//   shell.itemActions.add(ItemMenu::edit, ActionPlace::menu | ActionPlace::tool, [this](const ItemTargets &items) { … });
//
// The function is asked anew whenever the action may be shown. It returns what stands there, or nothing where the action doesn't
// suit the items. Symbol and tip are for buttons.
class ItemActions : public QObject {
    Q_OBJECT

public:
    using Offer = std::function<std::optional<Choice>(const ItemTargets &)>;

    // What the action opens in place of doing something itself, for one item.
    struct Panel {
        const char *file; // with its module, without the extension: "Actions/UpscalePanel". It gets the view model as `view`.
        std::function<std::unique_ptr<ActionPanel>(const QUuid &itemID)> make;
    };

    ItemActions(const LibraryStore &store, WorkspaceState &state, Alerts &alerts)
        : m_store(store)
        , m_state(state)
        , m_panels(alerts)
    {
    }

    // Returns the action's number.
    int add(ItemMenu name, ActionPlaces places, Offer offer, const std::optional<Panel> &panel = {});

    QList<Choice> menu(const ItemTargets &items);
    QList<ActionButton> buttons(const ItemTargets &items) const;
    // Does what the button of an action says, or returns the choices that it opens.
    QList<Choice> press(int action, const ItemTargets &items);

    // Opens the panel of an action, beside the action's button in the inspector, which then shows the item.
    void openPanel(int action, const QUuid &itemID);
    ActionPanels &panels() { return m_panels; }

Q_SIGNALS:
    void inspectorAsked(); // a panel is about to open there, so the window must have the column

private:
    struct Action {
        int id;
        ActionPlaces places;
        Offer offer;
        std::optional<Panel> panel;
    };
    const Action &action(int id) const;

    const LibraryStore &m_store;
    WorkspaceState &m_state;
    ActionPanels m_panels;
    std::multimap<ItemMenu, Action> m_actions;
};
