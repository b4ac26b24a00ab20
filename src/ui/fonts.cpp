#include "ui/fonts.h"

#include <QDirIterator>
#include <QFontDatabase>
#include <QPainterPath>
#include <QRawFont>
#include <QtEndian>

// Qt 6.4 can't switch the features of an OpenType font. So they are renamed in the font's bytes before Qt gets those: a feature
// called "calt" is always on, one with an unknown name never.

namespace {

// Where a table of the font begins, and how long it is.
std::pair<quint32, quint32> table(const QByteArray &font, const char *tag)
{
    const char *entry = font.constData() + font.indexOf(tag, 12); // the list of tables stands first
    return {qFromBigEndian<quint32>(entry + 8), qFromBigEndian<quint32>(entry + 12)};
}

void renameFeature(QByteArray &font, const char *from, const char *to)
{
    char *substitutions = font.data() + table(font, "GSUB").first;
    char *features = substitutions + qFromBigEndian<quint16>(substitutions + 6);
    for (int i = 0; i < qFromBigEndian<quint16>(features); ++i) {
        if (char *tag = features + 2 + 6 * i; qstrncmp(tag, from, 4) == 0)
            std::copy_n(to, 4, tag);
    }
}

QByteArray utf16(const QString &text)
{
    QByteArray bytes(2 * text.size(), 0);
    qToBigEndian<quint16>(text.utf16(), text.size(), bytes.data());
    return bytes;
}

// The two names are equally long, so that nothing in the font moves.
void renameFamily(QByteArray &font, const QString &from, const QString &to)
{
    const auto [start, length] = table(font, "name");
    font.replace(start, length, font.mid(start, length).replace(utf16(from), utf16(to)).replace(from.toLatin1(), to.toLatin1()));
}

// The numbers as a font stores them, 16 bits each.
QByteArray words(const QList<int> &numbers)
{
    QByteArray bytes;
    for (const int number : numbers)
        bytes.append(char(number >> 8)).append(char(number));
    return bytes;
}

// A disc with a "C" cut out of it as a TrueType glyph, for a font of 1000 units.
QByteArray creditGlyph()
{
    QPainterPath disc;
    disc.addEllipse(QRectF(20, -840, 960, 960));
    const QRawFont bold(u":/fonts/Inter-Bold.otf"_s, 700, QFont::PreferNoHinting);
    QPainterPath letter = bold.pathForGlyph(bold.glyphIndexesForString(u"C"_s).first());
    letter.translate(disc.boundingRect().center() - letter.boundingRect().center() - QPointF(12, 0));

    QList<int> ends, xs, ys;
    QPoint last;
    for (const QPolygonF &contour : disc.toSubpathPolygons() + letter.toSubpathPolygons()) {
        for (const QPoint point : contour.toPolygon()) {
            xs.append(point.x() - last.x());
            ys.append(last.y() - point.y());
            last = point;
        }
        ends.append(int(xs.size()) - 1);
    }
    const QByteArray allOnTheOutline(xs.size(), 1);
    const QByteArray glyph =
        words({int(ends.size()), 20, -120, 980, 840}) + words(ends) + words({0}) + allOnTheOutline + words(xs + ys);
    return glyph + QByteArray(-glyph.size() & 3, 0);
}

// Inter has no filled credit sign, and a picture inside text would neither wrap nor scale with it. So the sign is a font of its
// own.
QByteArray creditFont(const QString &family)
{
    const QByteArray glyph = creditGlyph();
    const QByteArray name = utf16(family);
    const int high = int(creditSign >> 16), low = int(creditSign & 0xffff);
    const std::pair<const char *, QByteArray> tables[] = {
        {"cmap", words({0, 1, 3, 10, 0, 12, 12, 0, 0, 28, 0, 0, 0, 1, high, low, high, low, 0, 1})},
        {"glyf", glyph},
        {"head", words({1, 0, 1, 0, 0, 0, 0x5f0f, 0x3cf5, 3, 1000, 0, 0, 0, 0, 0, 0, 0, 0, 20, -120, 980, 840, 0, 8, 2, 0, 0})},
        {"hhea", words({1, 0, 840, -120, 0, 1000, 20, 20, 980, 1, 0, 0, 0, 0, 0, 0, 0, 2})},
        {"hmtx", words({1000, 0, 1000, 20})},
        {"loca", words({0, 0, int(glyph.size()) / 2})},
        {"maxp", words({1, 0, 2, int(glyph.size()) / 5, 4, 0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0})},
        {"name", words({0, 1, 18, 3, 1, 0x409, 1, int(name.size()), 0}) + name},
    };
    QByteArray list = words({1, 0, int(std::size(tables)), 128, 3, 0}), contents;
    for (const auto &[tag, bytes] : tables) {
        list += tag + words({0, 0, 0, int(12 + 16 * std::size(tables) + contents.size()), 0, int(bytes.size())});
        contents += bytes + QByteArray(-bytes.size() & 3, 0);
    }
    return list + contents;
}

} // namespace

void loadFonts()
{
    if (static bool loaded = false; std::exchange(loaded, true))
        return;
    QDirIterator files(u":/fonts"_s);
    while (files.hasNext()) {
        QFile file(files.next());
        file.open(QIODevice::ReadOnly);
        QByteArray font = file.readAll();
        // Names and prompts are shown as they were typed: Inter would draw "5640x3172" with "×", and "->" as an arrow.
        renameFeature(font, "calt", "none");
        renameFamily(font, u"Inter"_s, textFamily);
        QFontDatabase::addApplicationFontFromData(font);

        renameFeature(font, "tnum", "calt");
        renameFamily(font, textFamily, figuresFamily);
        QFontDatabase::addApplicationFontFromData(font);
    }
    const QString credits = u"Pelora Credits"_s;
    QFontDatabase::addApplicationFontFromData(creditFont(credits));
    for (const QString &family : {textFamily, figuresFamily})
        QFont::insertSubstitution(family, credits);
}
