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
    if (m_dragging)
        return Q_EMIT draggedTo(event->scenePosition());
    if (!m_press || !keepMouseGrab() || QLineF(m_press->place, event->scenePosition()).length() < far)
        return;
    setDragging(m_follows);
    if (!m_follows)
        ungrabMouse();
    Q_EMIT dragged();
    if (m_dragging)
        Q_EMIT draggedTo(event->scenePosition());
}

void DragSurface::mouseReleaseEvent(QMouseEvent *)
{
    const std::optional<Press> press = std::exchange(m_press, std::nullopt);
    if (m_dragging) {
        setDragging(false);
        return Q_EMIT dropped();
    }
    if (press)
        lastClick = press->time;
    if (press && press->second)
        Q_EMIT doubleClicked();
    else if (press)
        Q_EMIT clicked(int(press->modifiers));
}

void DragSurface::mouseUngrabEvent()
{
    m_press.reset();
    if (!m_dragging)
        return;
    setDragging(false);
    Q_EMIT dragLost();
}

void DragSurface::setDragging(bool dragging)
{
    if (std::exchange(m_dragging, dragging) == dragging)
        return;
    if (dragging)
        qGuiApp->installEventFilter(this);
    else
        qGuiApp->removeEventFilter(this);
}

// During the drag Escape means nothing else, whoever has the keyboard.
bool DragSurface::eventFilter(QObject *, QEvent *event)
{
    const bool isPress = event->type() == QEvent::KeyPress;
    if ((!isPress && event->type() != QEvent::ShortcutOverride) || static_cast<QKeyEvent *>(event)->key() != Qt::Key_Escape)
        return false;
    event->accept();
    if (isPress)
        ungrabMouse();
    return true;
}
