/*
 * Turns the boxes marked on a picture into wording for a model and into the piece of the picture
 * to send. instruction() lists the notes by number, while prompt() merges them into the user's own
 * text. patch() scales the boxes to pixels, joins them into one rectangle and looks for a size
 * whose piece can hold it, which pieceAround() then places.
 */
#include "model/markup.h"

#include "model/image_format.h"

#include <QStringList>

#include <algorithm>
#include <cmath>

QString Markup::instruction(const QList<MarkupBox> &boxes)
{
    if (boxes.isEmpty())
        return {};
    QStringList lines;
    for (const MarkupBox &box : boxes) {
        // A box without a note still gets a line; skipping it would shift the numbers of the boxes
        // after it.
        const bool blank = box.note.trimmed().isEmpty();
        // The note is joined on after arg() has run, so a "%1" in it stays as typed.
        lines.append(u"Box %1: "_s.arg(lines.size() + 1) + (blank ? u"apply the instruction here"_s : box.note));
    }
    return u"\n\nThe first image has red numbered boxes marking where to make changes:\n"_s + lines.join(u'\n')
        + u"\nChange only what is inside the boxes, and do not show the red boxes or numbers in the result."_s;
}

QString Markup::prompt(const QString &prompt, const QList<MarkupBox> &boxes)
{
    QStringList parts;
    const auto add = [&](const QString &text) {
        const QString part = text.trimmed();
        // Letter case is ignored and a part of an earlier text counts as said: after "Add a red
        // hat", the note "Red hat" adds nothing.
        const bool said = std::any_of(
            parts.begin(), parts.end(), [&](const QString &earlier) { return earlier.contains(part, Qt::CaseInsensitive); });
        if (!part.isEmpty() && !said)
            parts.append(part);
    };
    add(prompt);
    for (const MarkupBox &box : boxes)
        add(box.note);
    for (QString &part : parts) {
        // The join brings its own full stops, so "Add a hat." and "Blue sky" become "Add a hat.
        // Blue sky", not "hat.. Blue".
        if (part.endsWith(u'.'))
            part.chop(1);
    }
    return parts.join(u". "_s);
}

static QRectF pixels(const MarkupBox &box, QSize picture)
{
    return {box.x * picture.width(), box.y * picture.height(), box.width * picture.width(), box.height * picture.height()};
}

// Around the middle of what it has to hold, as far as the picture reaches.
static MarkupPiece pieceAround(const QRectF &marked, QSize piece, QSize picture, const QString &size)
{
    // Keeps the piece inside the picture: a middle of 100 and a length of 512 would start at -156,
    // and start at 0 instead. The length must not exceed the whole, or std::clamp gets its bounds
    // the wrong way round.
    const auto start = [](double middle, int length, int whole) {
        return int(std::clamp(std::round(middle - length / 2.), 0., double(whole - length)));
    };
    return {start(marked.center().x(), piece.width(), picture.width()),
        start(marked.center().y(), piece.height(), picture.height()), piece.width(), piece.height(), size};
}

std::optional<MarkupPiece> Markup::patch(const QList<MarkupBox> &boxes, QSize picture, const QStringList &sizes)
{
    QRectF marked;
    for (const MarkupBox &box : boxes)
        marked |= pixels(box, picture);
    // Only what lies inside the picture counts, so boxes wholly outside it end like no boxes at
    // all.
    marked &= QRectF({}, picture);
    if (marked.isEmpty())
        return std::nullopt;

    const QString square = u"1024x1024"_s;
    const int shorter = std::min(picture.width(), picture.height());
    const double longest = std::max(marked.width(), marked.height());
    if (sizes.contains(square) && longest <= shorter) {
        // Twice the marked length leaves surroundings to work with, within 512 pixels and the
        // picture's shorter side. In a picture of 2000 by 1500, marks 100 long give 512, 400 give
        // 800, and 1000 give 1500.
        const int side = int(std::min(std::max(2 * longest, 512.), double(shorter)));
        return pieceAround(marked, {side, side}, picture, square);
    }
    std::optional<MarkupPiece> largest;
    for (const QString &size : sizes) {
        // The square is passed over, since the marks are longer than any square that fits the
        // picture.
        const auto shape = size == square ? std::nullopt : shapeOf(size);
        if (!shape)
            continue;
        // Takes the full height of a picture wider than the shape, else its full width:
        // "1536x1024" cuts 1500 by 1000 out of 3000 by 1000.
        const bool isWide = picture.width() > *shape * picture.height();
        const QSize piece(
            isWide ? int(*shape * picture.height()) : picture.width(), isWide ? picture.height() : int(picture.width() / *shape));
        // Widened before multiplying, as the area of a huge picture can overflow an int.
        const auto area = [](int width, int height) { return qint64(width) * height; };
        const bool isLarger = !largest || area(piece.width(), piece.height()) > area(largest->width, largest->height);
        if (marked.width() <= piece.width() && marked.height() <= piece.height() && isLarger)
            largest = pieceAround(marked, piece, picture, size);
    }
    return largest;
}
