#pragma once

#include "ui/value_list.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QtQml/qqmlregistration.h>

#include <algorithm>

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

    // The value as a text that can be selected. Without a letter that runs as the keyboard writes: in Arabic or Hebrew
    // surroundings "320 × 180" would begin with its height.
    Q_INVOKABLE QString shown(Qt::LayoutDirection keyboard = QGuiApplication::inputMethod()->inputDirection()) const
    {
        const bool turns = keyboard == Qt::RightToLeft && value.contains(u' ')
            && std::ranges::none_of(value, [](QChar c) { return c.isLetter(); });
        return turns ? QChar(0x200E) + value : value;
    }
    bool operator==(const DetailLine &) const = default;
};
