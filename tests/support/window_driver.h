#pragma once

#include <QQuickItem>
#include <QQuickWindow>
#include <QUrl>

#include <functional>

// Uses a window as a person does: finds what it shows by its text, or by the name that assistive technology reads.
class WindowDriver {
public:
    explicit WindowDriver(QQuickWindow &window);

    // The visible item with this name or text, as soon as there is one that doesn't move. Throws when none comes.
    QQuickItem &item(const QString &name) const;
    bool shows(const QString &name) const { return find(name); }
    bool vanishes(const QString &name) const; // waits until the window no longer shows it
    bool settles() const; // waits until the pictures in sight are drawn, and all animations that have an end have ended

    void hover(const QString &name) const;
    void press(const QString &name) const; // presses the left button, which stays down
    void click(const QString &name, Qt::MouseButton button = Qt::LeftButton) const;
    // Clicks again in time for a double click, but only after `follow`, which waits for what the first click does.
    void doubleClick(const QString &name, const std::function<void()> &follow) const;
    // These drag files as a file manager does, which would let them be moved. Dropping returns what becomes of them there.
    void drag(const QList<QUrl> &files, const QString &name) const;
    void drag(const QList<QUrl> &files, QPoint to) const;
    Qt::DropAction drop(const QList<QUrl> &files, const QString &name) const;
    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::NoModifier) const;
    void doublePress(Qt::Key key, const std::function<void()> &follow) const; // as doubleClick() does
    void type(const QString &text) const;
    void tabTo(const QString &name) const; // presses Tab until the control with this name has the keyboard
    // Goes round the window by Tab, then the same way back. Returns what isn't whole in sight when the keyboard gets there, and
    // where the ways differ.
    QStringList tabFaults() const;
    // What has the keyboard, if nobody can see or hear that: something hidden or without a name. Empty if all is well.
    QString keyboardFault() const;

private:
    QStringList tabRound(Qt::Key key, QStringList &faults) const;
    bool drawFrame() const;
    QQuickItem *find(const QString &name) const;
    QPoint middle(const QString &name) const;

    QQuickWindow &m_window;
};

// The animations, transitions and timers of the window's QML that run now.
QList<QObject *> runningAnimations(QQuickWindow &window);

// The first item of this class at or below `item`. Unlike findChild() it sees into pages and delegates, whose objects have no
// parent.
template<class Item>
Item *findItem(QQuickItem *item)
{
    if (auto *found = qobject_cast<Item *>(item))
        return found;
    for (QQuickItem *child : item->childItems()) {
        if (Item *found = findItem<Item>(child))
            return found;
    }
    return nullptr;
}
