#pragma once

#include "shell/menu_order.h"
#include "ui/choice.h"

#include <array>
#include <map>

class LibraryStore;

// The menus of the library window, to which features add their entries when they are made.
//
// An entry is a function, asked each time its menu opens or a shortcut is pressed. `menu_order.h` tells where it stands.
class Commands : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The window has one.")
    Q_PROPERTY(QStringList shortcuts READ shortcuts CONSTANT)

public:
    enum Menu { File, Edit, Workspace, AboutWorkspace }; // in the order of `MenuPlace`
    Q_ENUM(Menu)
    enum class Needs { workspace, nothing }; // without what it needs, an entry is disabled

    explicit Commands(const LibraryStore &store)
        : m_store(store)
    {
    }

    void add(MenuPlace place, std::function<Choice()> entry, Needs needs = Needs::workspace);

    Q_INVOKABLE QList<Choice> menu(Commands::Menu menu) const;

    QStringList shortcuts() const;
    Q_INVOKABLE void press(const QString &shortcut) const;

private:
    QList<Choice> menuBar() const { return menu(File) + menu(Edit) + menu(Workspace); }

    const LibraryStore &m_store;
    std::array<std::multimap<int, std::function<Choice()>>, 4> m_menus;
};
