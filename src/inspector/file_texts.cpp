#include "inspector/file_texts.h"

#include "model/asset.h"

#include <QHash>
#include <QMimeDatabase>

#include <charconv>

// The system's description of a type is read from a file, so each is asked for once.
QString kindOfFile(const Asset &asset)
{
    static QHash<QString, QString> known;
    const QString extension = asset.filename().section(u'.', -1);
    QString &kind = known[asset.mimeType + u' ' + extension];
    if (kind.isEmpty()) {
        const QMimeDatabase types;
        QMimeType type = types.mimeTypeForName(asset.mimeType);
        if (!type.isValid() || type.isDefault())
            type = types.mimeTypeForFile(u"x."_s + extension, QMimeDatabase::MatchExtension);
        kind = type.isValid() && !type.isDefault() ? type.comment() : asset.mimeType;
    }
    return kind;
}

// Rounds as printf does, under every locale.
static QString fixed(double value, int decimals)
{
    char text[400];
    return QString::fromLatin1(text, std::to_chars(text, std::end(text), value, std::chars_format::fixed, decimals).ptr - text);
}

QString lengthText(double seconds)
{
    if (!(seconds >= 60))
        return u"%1 seconds"_s.arg(fixed(seconds, 1));
    const auto whole = qint64(seconds);
    return u"%1:%2 (%3 seconds)"_s.arg(whole / 60).arg(whole % 60, 2, 10, QLatin1Char('0')).arg(fixed(seconds, 0));
}
