#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

// What a model does with a picture, clip or sound, as far as `WorkingOverlay` shows it.
namespace Working {
Q_NAMESPACE
QML_ELEMENT

enum Work { Generate, Edit, EditMarked, ClipSound, Animate, ContinueClip, CutOut, Upscale };
Q_ENUM_NS(Work)
} // namespace Working
