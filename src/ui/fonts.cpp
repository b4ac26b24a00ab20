#include "ui/fonts.h"

#include <QDirIterator>
#include <QFontDatabase>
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

} // namespace

void loadFonts()
{
    if (static bool loaded = false; std::exchange(loaded, true))
        return;
    QDirIterator files(QStringLiteral(":/fonts"));
    while (files.hasNext()) {
        QFile file(files.next());
        file.open(QIODevice::ReadOnly);
        QByteArray font = file.readAll();
        // Names and prompts are shown as they were typed: Inter would draw "5640x3172" with "×", and "->" as an arrow.
        renameFeature(font, "calt", "none");
        renameFamily(font, QStringLiteral("Inter"), textFamily);
        QFontDatabase::addApplicationFontFromData(font);

        renameFeature(font, "tnum", "calt");
        renameFamily(font, textFamily, figuresFamily);
        QFontDatabase::addApplicationFontFromData(font);
    }
}
