#pragma once

#include <QQuickItem>

// Tells a click on an item from a drag. The drag goes its own way, or stays with the surface, which tells where the pointer is.
class DragSurface : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool follows MEMBER m_follows) // the drag stays with the surface

public:
    explicit DragSurface(QQuickItem *parent = nullptr);

Q_SIGNALS:
    void pressed();
    void clicked(int modifiers); // with the modifiers that were held as the button went down
    void doubleClicked();        // `clicked` has come for the first of the two clicks
    void menuAsked();
    void dragged(); // the pointer has moved far enough for a drag to begin
    // How the drag goes on if the surface follows it: to these places in the window, and then to its end at the last of them, or
    // anywhere, since Escape or something else has taken the pointer away.
    void draggedTo(QPointF place);
    void dropped();
    void dragLost();

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseUngrabEvent() override;
    bool eventFilter(QObject *, QEvent *event) override;

private:
    void setDragging(bool dragging);

    struct Press {
        QPointF place;
        Qt::KeyboardModifiers modifiers;
        quint64 time;
        bool second = false; // this is the second press of a double click
    };
    std::optional<Press> m_press;
    bool m_follows = false;
    bool m_dragging = false;
};
