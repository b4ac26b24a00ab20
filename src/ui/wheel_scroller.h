#pragma once

#include <QPropertyAnimation>
#include <QQuickItem>

// Lets the wheel scroll a Flickable by so much as the desktop says, notch by notch on one smooth way. Only fingers drag the view
// itself: with a mouse people drag what lies in it.
class WheelScroller : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QQuickItem *view MEMBER m_view WRITE setView REQUIRED) // a Flickable

public:
    explicit WheelScroller(QObject *parent = nullptr);

    void setView(QQuickItem *view);
    Q_INVOKABLE bool press(int key);                // false: the key doesn't scroll
    Q_INVOKABLE void show(qreal top, qreal bottom); // a part of the content, by scrolling no more than that needs

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    void turn(const QWheelEvent &event);
    qreal now() const { return m_view->property("contentY").toReal(); }
    void scrollTo(qreal y);
    qreal bounded(qreal y) const;

    QQuickItem *m_view = nullptr;
    QPropertyAnimation m_way;
};
