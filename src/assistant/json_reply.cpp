/*
 * Cuts the JSON object out of a reply and reads texts from it, limited in length.
 */
#include "assistant/json_reply.h"

#include <QJsonDocument>

std::optional<QJsonObject> jsonIn(const QString &reply)
{
    // From the first brace to the last: "Sure: {…} Done" leaves "{…}".
    const qsizetype begin = reply.indexOf(u'{'), end = reply.lastIndexOf(u'}');
    if (begin < 0 || end < begin)
        return std::nullopt;
    const QJsonDocument document = QJsonDocument::fromJson(reply.sliced(begin, end - begin + 1).toUtf8());
    return document.isObject() ? std::optional(document.object()) : std::nullopt;
}

QString textOf(const QJsonValue &value)
{
    return value.toString().trimmed().left(10'000);
}
