#pragma once

#include <QObject>
#include <QQuickItem>
#include <QWindow>
#include <QtQml/qqmlregistration.h>

class QKeyEvent;
class QQuickWindow;

// What views need to know about the keyboard beyond their own focus.
//
// A list may be a stop of the Tab key and hold others, such as the buttons of its rows. Qt passes the list over on the way back
// from them, and later hands the keyboard on to the button that had it last. Here it gets to the list itself.
//
// Qt takes the keyboard from what is disabled or gone, but leaves it with what is hidden. Here that gives it to what it stood in.
class Keyboard : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool tabbed MEMBER m_tabbed NOTIFY tabbedChanged) // the user has pressed Tab, and not clicked since
    Q_PROPERTY(bool steers MEMBER m_steers NOTIFY steersChanged) // by keys the user does things just now, not with the pointer

public:
    explicit Keyboard(QObject *parent = nullptr);

    Q_INVOKABLE bool pressedLast() const { return m_pressedLast; } // a key, and no button of the mouse since
    Q_INVOKABLE QWindow *window() const; // the window that has the keyboard; null while another application has it
    // Whether somebody types into a field in this part of a window, though perhaps a menu or another window is open just now.
    Q_INVOKABLE bool typesInto(const QQuickItem *part) const;
    // Gives the keyboard to that part if somebody types anywhere in the window. An open menu keeps it until it closes.
    Q_INVOKABLE void endTyping(QQuickItem *part) const;

Q_SIGNALS:
    void tabbedChanged();
    void steersChanged();
    void lost(); // nothing in the active window has it any more

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    void follow(QQuickWindow &window, QKeyEvent &tab);
    void watch(QObject *focused);
    void leaveHidden();

    bool m_tabbed = false;
    bool m_steers = false;
    bool m_pressedLast = false;
    bool m_following = false;
    QMetaObject::Connection m_hiding; // of what has the keyboard
};
