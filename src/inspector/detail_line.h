#pragma once

#include "ui/value_list.h"

#include <QtQml/qqmlregistration.h>

// One fact in the inspector, as `DetailRow` shows it. Lists of them are a `ValueList`, so that the next item only changes texts.
struct DetailLine {
    Q_GADGET
    QML_VALUE_TYPE(detailLine)
    Q_PROPERTY(QString label MEMBER id)
    Q_PROPERTY(QString value MEMBER value)
    Q_PROPERTY(QString tip MEMBER tip)

public:
    QString id; // its label, of which a list has only one
    QString value;
    QString tip;
    bool operator==(const DetailLine &) const = default;
};
