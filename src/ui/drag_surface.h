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
    void clicked(int modifiers); // with the modifiers that were held as the button went down
    void doubleClicked();        // `clicked` has come for the first of the two clicks
    void menuAsked();
    void dragged(); // the pointer has moved far enough for a drag to begin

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
        bool second = false; // this is the second press of a double click
    };
    std::optional<Press> m_press;
};
