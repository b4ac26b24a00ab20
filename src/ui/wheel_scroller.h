#pragma once

#include <QPropertyAnimation>
#include <QQuickItem>

// Lets the wheel scroll a Flickable by so much as the desktop says, notch by notch on one smooth way. Only fingers drag the view
// itself: with a mouse people drag what lies in it.
class WheelScroller : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QQuickItem *view MEMBER m_view WRITE setView REQUIRED) // the Flickable that is scrolled

public:
    explicit WheelScroller(QObject *parent = nullptr);

    void setView(QQuickItem *view);
    Q_INVOKABLE bool press(int key);                // scrolls by a key; returns false for a key that doesn't scroll
    Q_INVOKABLE void show(qreal top, qreal bottom); // scrolls just enough to show this part of the content

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    void turn(const QWheelEvent &event);
    qreal now() const { return m_view->property("contentY").toReal(); }
    void scrollTo(qreal y);
    qreal bounded(qreal y) const;

    QQuickItem *m_view = nullptr;
    QPropertyAnimation m_way;

private Q_SLOTS:
    void follow();
};
