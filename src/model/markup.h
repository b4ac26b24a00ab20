#pragma once

#include "base/fields.h"

#include <QList>
#include <QString>
#include <QUuid>

// One marked area, as fractions of the image from its top left corner. Boxes are numbered from 1 in list order.
struct MarkupBox {
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;
    QString note;
    bool operator==(const MarkupBox &) const = default;
};
template<>
inline constexpr auto describe<MarkupBox> = table("MarkupBox", field("x", &MarkupBox::x), field("y", &MarkupBox::y),
    field("width", &MarkupBox::width), field("height", &MarkupBox::height), field("note", &MarkupBox::note));

namespace Markup {

// What a model is told about the boxes drawn on its first image; empty without boxes.
QString instruction(const QList<MarkupBox> &boxes);

// The prompt with the notes that it doesn't say yet.
QString prompt(const QString &prompt, const QList<MarkupBox> &boxes);

} // namespace Markup
