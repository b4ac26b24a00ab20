#pragma once

#include <QString>

// The length of a sound for people: "45 s", "2 min", "1 min 30 s". `field` is the setting that holds the value, which may count
// milliseconds. A value that is no whole number stays as it is.
QString audioLength(const QString &field, const QString &value);
