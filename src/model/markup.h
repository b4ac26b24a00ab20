#pragma once

#include "base/fields.h"

#include <QList>
#include <QRect>
#include <QString>

#include <optional>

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

// The part of a marked picture that the model gets, in pixels, and the size that it is asked for.
struct MarkupPiece {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    QString size; // "1024x1024"
    bool operator==(const MarkupPiece &) const = default;

    QRect rect() const { return {x, y, width, height}; }
};
template<>
inline constexpr auto describe<MarkupPiece> = table("MarkupPiece", field("x", &MarkupPiece::x), field("y", &MarkupPiece::y),
    field("width", &MarkupPiece::width), field("height", &MarkupPiece::height), field("size", &MarkupPiece::size));

namespace Markup {

// What a model is told about the boxes drawn on its first image; empty without boxes.
QString instruction(const QList<MarkupBox> &boxes);

// The prompt with the notes that it doesn't say yet.
QString prompt(const QString &prompt, const QList<MarkupBox> &boxes);

// The piece of a picture to send so that one of these sizes has its shape: a square close around the boxes where that is among
// them, else the largest. None when no piece holds all boxes.
std::optional<MarkupPiece> patch(const QList<MarkupBox> &boxes, QSize picture, const QStringList &sizes);

} // namespace Markup
