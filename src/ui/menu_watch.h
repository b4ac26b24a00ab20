#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

// Knows whether a menu is open. Hover effects wait until it closes. Submenus don't tell it of themselves.
class MenuWatch : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool open READ open NOTIFY openChanged)

public:
    bool open() const { return m_menu; }
    Q_INVOKABLE void menuOpened(QObject *menu);
    Q_INVOKABLE void menuClosed(QObject *menu);

Q_SIGNALS:
    void openChanged();
    void peloraMenuClosed();

private:
    QObject *m_menu = nullptr;
};
