/*
 * Turns wheel events, keys and requests to show a part into changes of the view's contentY. Whole
 * notches run as an animation, while the rest jumps through scrollTo(), which stops that animation
 * first. Both take their target from bounded(). The view has to be set before press() or show() is
 * called, as both read it.
 */
#include "ui/wheel_scroller.h"

#include <QGuiApplication>
#include <QPointingDevice>
#include <QStyleHints>
#include <QWheelEvent>

WheelScroller::WheelScroller(QObject *parent)
    : QObject(parent)
{
    constexpr int duration = 160;
    m_way.setPropertyName("contentY");
    m_way.setEasingCurve(QEasingCurve::OutCubic);
    m_way.setDuration(duration);
}

void WheelScroller::setView(QQuickItem *view)
{
    m_view = view;
    m_way.setTargetObject(view);
    view->installEventFilter(this);
    // A QQuickItem declares no contentYChanged(), so the signal is looked up by name at run time.
    connect(view, SIGNAL(contentYChanged()), this, SLOT(follow()));
}

// The content may grow above what is seen, which then moves down with it.
void WheelScroller::follow()
{
    // The animation's own steps give a shift of about 0. If the content grows by 200 above,
    // contentY jumps from 500 to 700, and a way from 400 to 600 becomes one from 600 to 800.
    const qreal shift = now() - m_way.currentValue().toReal();
    if (m_way.state() != QAbstractAnimation::Running || std::abs(shift) < 1)
        return;
    const qreal from = m_way.startValue().toReal(), to = m_way.endValue().toReal();
    m_way.setStartValue(from + shift);
    m_way.setEndValue(to + shift);
}

bool WheelScroller::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonPress) {
        m_way.stop();
        event->ignore(); // for what lies below
        // True keeps the press from the view, which can't start a drag then. A touch passes.
        return static_cast<QMouseEvent *>(event)->pointingDevice()->type() != QInputDevice::DeviceType::TouchScreen;
    }
    if (event->type() != QEvent::Wheel)
        return false;
    const auto &wheel = static_cast<const QWheelEvent &>(*event);
    // A purely sideways turn is left to the view.
    if (wheel.angleDelta().y() == 0 && wheel.pixelDelta().y() == 0)
        return false;
    turn(wheel);
    event->accept();
    return true;
}

void WheelScroller::turn(const QWheelEvent &event)
{
    constexpr int notch = 120;
    constexpr qreal line = 32;
    // What comes in fine steps is smooth already.
    if (const int pixels = event.pixelDelta().y(); pixels != 0)
        return scrollTo(now() - pixels);
    // With 3 lines a notch, an angle of 120 gives 120 * 32 * 3 / 120 = 96 pixels. Turning up is
    // positive and so lowers contentY.
    const qreal distance = event.angleDelta().y() * line * QGuiApplication::styleHints()->wheelScrollLines() / notch;
    if (event.angleDelta().y() % notch != 0)
        return scrollTo(now() - distance);
    // Read before stop(), which ends the running state. A second notch adds to the target of the
    // first: two of 96 from 0 lead to 192, even if the view has only come to 40.
    const bool onTheWay = m_way.state() == QAbstractAnimation::Running;
    const qreal from = onTheWay ? m_way.endValue().toReal() : now();
    m_way.stop();
    m_way.setStartValue(now());
    m_way.setEndValue(bounded(from - distance));
    m_way.start();
}

bool WheelScroller::press(int key)
{
    // Far beyond the content; bounded() cuts it down to the end that is meant.
    constexpr qreal everything = 1e9;
    const qreal page = 0.9 * m_view->height();
    switch (key) {
    case Qt::Key_Home:
        scrollTo(-everything);
        return true;
    case Qt::Key_End:
        scrollTo(everything);
        return true;
    case Qt::Key_PageUp:
        scrollTo(now() - page);
        return true;
    case Qt::Key_PageDown:
        scrollTo(now() + page);
        return true;
    }
    return false;
}

void WheelScroller::show(qreal top, qreal bottom)
{
    // With a height of 400 and the view at 100, a bottom of 620 scrolls to 220. If the part sticks
    // out at both ends, its top wins.
    if (top < now())
        scrollTo(top);
    else if (bottom > now() + m_view->height())
        scrollTo(bottom - m_view->height());
}

void WheelScroller::scrollTo(qreal y)
{
    m_way.stop();
    m_view->setProperty("contentY", bounded(y));
}

qreal WheelScroller::bounded(qreal y) const
{
    const auto value = [this](const char *name) { return m_view->property(name).toReal(); };
    const qreal top = value("originY") - value("topMargin");
    const qreal bottom = value("originY") + value("contentHeight") + value("bottomMargin") - m_view->height();
    // Content shorter than the view puts `bottom` above `top`. The outer max then keeps it at the
    // top: 300 in a view of 400 gives 0, not -100.
    return std::round(std::max(top, std::min(y, bottom)));
}
