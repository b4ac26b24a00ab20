#pragma once

#include <QPointer>
#include <QQuickItem>

// Whether an item is visible in a window that is on screen: `running: item.Sight.seen`. Whatever moves again and again runs only
// then. An item's own `visible` stays true in a window that is closed or minimised, where an animation would still cost a core.
class Sight : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Attached to an item, or to something that stands in one.")
    QML_ATTACHED(Sight)
    Q_PROPERTY(bool seen READ isSeen NOTIFY seenChanged)

public:
    explicit Sight(QObject *owner);
    static Sight *qmlAttachedProperties(QObject *owner) { return new Sight(owner); }

    bool isSeen() const { return m_seen; }

Q_SIGNALS:
    void seenChanged();

protected:
    bool eventFilter(QObject *window, QEvent *event) override;

private:
    void follow(QQuickWindow *window);
    void update();

    QPointer<QQuickItem> m_item;
    QPointer<QQuickWindow> m_window;
    bool m_seen = false;
};
