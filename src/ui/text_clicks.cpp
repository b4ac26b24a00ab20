#include "ui/text_clicks.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QPointingDevice>
#include <QStyleHints>

namespace {

// Qt's fields take at once what seems to hold no button down.
class DirectPress : public QMouseEvent {
public:
    explicit DirectPress(const QMouseEvent &press)
        : QMouseEvent(press)
    {
        m_mouseState = Qt::NoButton;
    }
};

} // namespace

TextClicks::TextClicks()
{
    qApp->installEventFilter(this);
}

bool TextClicks::press(QObject &text, QMouseEvent &event)
{
    m_clicked.reset();
    const bool isFinger = event.pointingDevice()->type() == QInputDevice::DeviceType::TouchScreen; // which may scroll
    if (isFinger || event.buttons() != Qt::LeftButton)
        return false;
    DirectPress direct(event);
    QCoreApplication::sendEvent(&text, &direct);
    event.setAccepted(direct.isAccepted());
    m_clicked = event.scenePosition();
    return true;
}

bool TextClicks::eventFilter(QObject *object, QEvent *event)
{
    const bool pressed = event->type() == QEvent::MouseButtonPress;
    if (!pressed && event->type() != QEvent::MouseMove)
        return false;
    if (!object->inherits("QQuickTextArea") && !object->inherits("QQuickTextField"))
        return false;
    auto &mouse = *static_cast<QMouseEvent *>(event);
    if (pressed)
        return press(*object, mouse);
    // A click that slips a little selects nothing, or the next key would replace that.
    if (m_clicked && (mouse.scenePosition() - *m_clicked).manhattanLength() >= QGuiApplication::styleHints()->startDragDistance())
        m_clicked.reset();
    return m_clicked.has_value();
}
