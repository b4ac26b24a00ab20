#include "ui/drag_surface.h"

#include <QGuiApplication>
#include <QPointingDevice>
#include <QStyleHints>

// When the button went down for the last click on any surface. A view may scroll between the two clicks of a double click.
static std::optional<quint64> lastClick;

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
    m_press = {event->scenePosition(), event->modifiers(), event->timestamp()};
    // A view around it may scroll under a finger, but not under a mouse.
    setKeepMouseGrab(event->pointingDevice()->type() != QInputDevice::DeviceType::TouchScreen);
}

void DragSurface::mouseDoubleClickEvent(QMouseEvent *event)
{
    // The first click may have gone to something else: a button on the surface, or a menu that it has dismissed.
    const quint64 interval = QGuiApplication::styleHints()->mouseDoubleClickInterval();
    if (m_press && lastClick && event->timestamp() - *lastClick <= interval)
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
    if (press)
        lastClick = press->time;
    if (press && press->second)
        Q_EMIT doubleClicked();
    else if (press)
        Q_EMIT clicked(int(press->modifiers));
}
