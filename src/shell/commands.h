#pragma once

#include "ui/choice.h"

#include <QUuid>

#include <array>
#include <map>

class LibraryStore;
struct Asset;

// What the menu of an item is about. A choice that acts later keeps ids, since the row may be gone by then.
struct ItemTargets {
    const Asset &clicked;
    QList<QUuid> ids; // the whole selection, newest first, if the clicked item belongs to it; else that item alone
};

// The menus of the library window, to which features add their entries when they are made.
//
// An entry is a function, asked each time its menu opens or a shortcut is pressed. Entries stand in the order of their ranks,
// with a line between ranks of different hundreds.
class Commands : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QStringList shortcuts READ shortcuts CONSTANT)

public:
    enum Menu { File, Edit, Workspace, AboutWorkspace }; // AboutWorkspace opens at the foot of the sidebar
    Q_ENUM(Menu)
    enum class Needs { workspace, nothing }; // without what it needs, an entry is disabled

    explicit Commands(const LibraryStore &store)
        : m_store(store)
    {
    }

    void add(Menu menu, int rank, std::function<Choice()> entry, Needs needs = Needs::workspace);
    // An entry of the item menu gives as many choices as fit these items, or none.
    void addForItems(int rank, std::function<QList<Choice>(const ItemTargets &)> entry);

    // What the inspector offers for the item that it shows: tools as buttons, and below them links to other parts of the window.
    enum Offer { Tool, Link };
    void addForInspected(Offer offer, int rank, std::function<QList<Choice>(const Asset &)> entry);
    QList<Choice> offers(Offer offer, const Asset &asset) const;

    Q_INVOKABLE QList<Choice> menu(Commands::Menu menu) const;
    QList<Choice> itemMenu(const ItemTargets &targets) const;

    QStringList shortcuts() const;
    Q_INVOKABLE void press(const QString &shortcut) const;

private:
    template<class... Arguments>
    using Entries = std::multimap<int, std::function<QList<Choice>(Arguments...)>>;

    QList<Choice> menuBar() const { return menu(File) + menu(Edit) + menu(Workspace); }

    const LibraryStore &m_store;
    std::array<Entries<>, 4> m_menus;
    Entries<const ItemTargets &> m_itemMenu;
    std::array<Entries<const Asset &>, 2> m_offers;
};
