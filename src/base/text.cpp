#include "base/text.h"

#include <QCollator>
#include <QTextBoundaryFinder>

#include <algorithm>
#include <charconv>
#include <cmath>

QString uuidText(const QUuid &id)
{
    return id.toString(QUuid::WithoutBraces).toUpper();
}

std::optional<QUuid> uuidFrom(QStringView text)
{
    // QUuid also reads braces, and anything after the last digit.
    if (text.size() != 36)
        return std::nullopt;
    const QUuid id = QUuid::fromString(text);
    if (id.isNull() && text != QLatin1String("00000000-0000-0000-0000-000000000000"))
        return std::nullopt;
    return id;
}

// Numbers are compared as numbers, and grouped, only under a real locale, which the system's may not be.
static QLocale realLocale()
{
    const QLocale locale = QLocale::system();
    const bool real = locale.language() != QLocale::C && locale.language() != QLocale::AnyLanguage;
    return real ? locale : QLocale(QLocale::English);
}

static const QCollator &naturalCollator()
{
    thread_local const QCollator collator = [] {
        QCollator made(realLocale());
        made.setNumericMode(true);
        made.setCaseSensitivity(Qt::CaseInsensitive);
        return made;
    }();
    return collator;
}

int compareNaturally(const QString &a, const QString &b)
{
    return naturalCollator().compare(a, b);
}

QCollatorSortKey naturalSortKey(const QString &text)
{
    return naturalCollator().sortKey(text);
}

QString folded(const QString &text)
{
    const bool ascii = std::all_of(text.begin(), text.end(), [](QChar c) { return c.unicode() < 0x80; });
    if (ascii)
        return text.toLower();
    QString plain = text.normalized(QString::NormalizationForm_KD);
    plain.removeIf([](QChar c) { return c.category() == QChar::Mark_NonSpacing; });
    // A Turkish "Işık" begins with the capital of "ı", which elsewhere is that of "i".
    return plain.toCaseFolded().replace(u'ı', u'i');
}

QString grouped(qint64 number)
{
    return realLocale().toString(number);
}

qsizetype characterCount(const QString &text)
{
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    qsizetype count = 0;
    while (finder.toNextBoundary() != -1)
        ++count;
    return count;
}

QString firstCharacters(const QString &text, qsizetype count)
{
    // A character has at least one code unit.
    if (text.size() <= count)
        return text;
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    for (qsizetype i = 0; i < count; ++i) {
        if (finder.toNextBoundary() == -1)
            return text;
    }
    return text.left(finder.position());
}

QString capitalized(const QString &text)
{
    return text.left(1).toUpper() + text.mid(1);
}

QString capitalizedWords(const QString &text)
{
    QStringList words = text.split(u' ');
    for (QString &word : words)
        word = capitalized(word);
    return words.join(u' ');
}

template<class Number>
static std::optional<Number> strictNumber(QStringView text)
{
    QByteArray bytes = text.toUtf8();
    // from_chars takes "-" only.
    if (bytes.startsWith('+') && !bytes.startsWith("+-"))
        bytes.remove(0, 1);
    Number number;
    const auto [end, error] = std::from_chars(bytes.begin(), bytes.end(), number);
    if (error != std::errc() || end != bytes.end())
        return std::nullopt;
    return number;
}

QString counted(qsizetype count, const QString &thing)
{
    return u"%1 %2%3"_s.arg(count).arg(thing, count == 1 ? QString() : u"s"_s);
}

QString quotedNames(QStringList names)
{
    constexpr int mostNames = 3;
    std::sort(names.begin(), names.end(), [](const QString &a, const QString &b) { return compareNaturally(a, b) < 0; });
    QStringList quoted;
    for (const QString &name : names.first(std::min<qsizetype>(names.size(), mostNames)))
        quoted.append(u'“' + name + u'”');
    const QString more = names.size() > mostNames ? u" and %1 more"_s.arg(names.size() - mostNames) : QString();
    return quoted.join(u", "_s) + more;
}

std::optional<qint64> wholeNumber(QStringView text)
{
    return strictNumber<qint64>(text);
}

std::optional<double> decimalNumber(QStringView text)
{
    const auto number = strictNumber<double>(text);
    // from_chars also reads "inf" and "nan".
    return number && std::isfinite(*number) ? number : std::nullopt;
}

bool isExtension(QStringView text)
{
    const auto plain = [](QChar c) { return c.unicode() < 0x80 && c.isLetterOrNumber(); };
    return !text.isEmpty() && text.size() <= 8 && std::all_of(text.begin(), text.end(), plain);
}
