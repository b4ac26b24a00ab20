#pragma once

#include "base/fields.h"

#include <QCollatorSortKey>
#include <QString>
#include <QUuid>

#include <optional>

// An id as it stands in JSON, file names and places: upper case with hyphens.
QString uuidText(const QUuid &id);
// Reads an id in either letter case; none unless the text is exactly its 36 characters.
std::optional<QUuid> uuidFrom(QStringView text);

// The order in which people expect names: "Shot 2" before "Shot 10", letter case aside, under every locale.
int compareNaturally(const QString &a, const QString &b);
// A key that sorts in that same order. With many names it is quicker, since each key is made once.
QCollatorSortKey naturalSortKey(const QString &text);

// Text without letter case and accents, for searching.
QString folded(const QString &text);

// How many characters a person sees in a text: "é" and a family emoji count as one each.
qsizetype characterCount(const QString &text);
QString firstCharacters(const QString &text, qsizetype count);

QString capitalized(const QString &text);      // "in queue" becomes "In queue"
QString capitalizedWords(const QString &text); // "contact sheet" becomes "Contact Sheet"

// A count with its noun: "1 item", "3 items".
QString counted(qsizetype count, const QString &thing);

// The first few names in their natural order: "“A”, “B”, “C” and 4 more".
QString quotedNames(QStringList names);

// A number as the user's country writes it: "5,000".
QString grouped(qint64 number);

// These read a text that is a number, perhaps with a sign, and nothing else: no blanks, no grouping, no locale.
std::optional<qint64> wholeNumber(QStringView text);
std::optional<double> decimalNumber(QStringView text);

// Whether a text from outside may end a file name: 1 to 8 ASCII letters or digits.
bool isExtension(QStringView text);

// The stored text of an enum value, and back.
template<RawEnum Enum>
QString rawText(Enum value)
{
    return QString::fromLatin1(rawValues<Enum>[std::size_t(value)]);
}

template<RawEnum Enum>
std::optional<Enum> fromRawText(QStringView text)
{
    for (std::size_t i = 0; i < rawValues<Enum>.size(); ++i) {
        if (text == QLatin1String(rawValues<Enum>[i]))
            return Enum(i);
    }
    return std::nullopt;
}
