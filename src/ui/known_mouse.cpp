#include "ui/known_mouse.h"

#include <QPointingDevice>

// Only Qt's platforms may enter a device. But Qt makes a mouse by itself when it is asked for that of a seat without any, and
// from then on the mouse's events come from there. Those of a touchscreen or a pen name their own device.
void makeMouseKnown()
{
    if (QPointingDevice::primaryPointingDevice()->pointerType() == QPointingDevice::PointerType::Finger)
        QPointingDevice::primaryPointingDevice(QStringLiteral("mouse"));
}
