#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

// What a job does with an item that is already in the library. `Generate` makes something new.
namespace InPlaceWork {
Q_NAMESPACE
QML_ELEMENT

enum Kind { Generate, Edit, EditMarked, ClipSound, ClipMusic, Animate, ContinueClip, CutOut, Upscale };
Q_ENUM_NS(Kind)
} // namespace InPlaceWork
