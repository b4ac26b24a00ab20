#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

// One entry of a `ChoiceChip`'s list, or of a `SegmentedPicker`.
struct ChipChoice {
    Q_GADGET
    QML_VALUE_TYPE(chipChoice)
    Q_PROPERTY(QString value MEMBER value)
    Q_PROPERTY(QString label MEMBER label)
    Q_PROPERTY(bool enabled MEMBER enabled)
    Q_PROPERTY(QString symbol MEMBER symbol)

public:
    QString value;
    QString label;
    bool enabled = true;
    QString symbol = {}; // shown by a `SegmentedPicker`
};
