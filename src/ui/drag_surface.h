#pragma once

#include <QQuickItem>

// Tells a click on an item from the beginning of a drag.
class DragSurface : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT

public:
    explicit DragSurface(QQuickItem *parent = nullptr);

Q_SIGNALS:
    void pressed();
    void clicked(int modifiers); // those that were held as the button went down
    void doubleClicked();        // after one click
    void menuAsked();
    void dragged(); // far enough: what is dragged should follow the pointer now

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseUngrabEvent() override { m_press.reset(); }

private:
    struct Press {
        QPointF place;
        Qt::KeyboardModifiers modifiers;
        quint64 time;
        bool second = false; // of a double click
    };
    std::optional<Press> m_press;
};
