#include "ui/drag_surface.h"

#include <QPointingDevice>

DragSurface::DragSurface(QQuickItem *parent)
    : QQuickItem(parent)
{
    setAcceptedMouseButtons(Qt::LeftButton | Qt::RightButton);
}

void DragSurface::mousePressEvent(QMouseEvent *event)
{
    Q_EMIT pressed();
    if (event->button() == Qt::RightButton) {
        Q_EMIT menuAsked();
        return;
    }
    m_press = {event->scenePosition(), event->modifiers()};
    // A view around it may scroll under a finger, but not under a mouse.
    setKeepMouseGrab(event->pointingDevice()->type() != QInputDevice::DeviceType::TouchScreen);
}

void DragSurface::mouseDoubleClickEvent(QMouseEvent *)
{
    if (m_press)
        m_press->second = true;
}

void DragSurface::mouseMoveEvent(QMouseEvent *event)
{
    constexpr qreal far = 4;
    if (!m_press || !keepMouseGrab() || QLineF(m_press->place, event->scenePosition()).length() < far)
        return;
    ungrabMouse();
    Q_EMIT dragged();
}

void DragSurface::mouseReleaseEvent(QMouseEvent *)
{
    const std::optional<Press> press = std::exchange(m_press, std::nullopt);
    if (press && press->second)
        Q_EMIT doubleClicked();
    else if (press)
        Q_EMIT clicked(int(press->modifiers));
}
