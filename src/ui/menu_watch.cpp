/*
 * Remembers the menu opened last; its closing or its destruction clears it, while that of an
 * earlier one changes nothing.
 */
#include "ui/menu_watch.h"

void MenuWatch::menuOpened(QObject *menu)
{
    m_menu = menu;
    connect(menu, &QObject::destroyed, this, &MenuWatch::menuClosed, Qt::UniqueConnection);
    Q_EMIT openChanged();
}

void MenuWatch::menuClosed(QObject *menu)
{
    if (menu != m_menu) // another one has opened since
        return;
    m_menu = nullptr;
    Q_EMIT openChanged();
    Q_EMIT peloraMenuClosed();
}
