#pragma once

#include "base/date.h"
#include "base/error.h"
#include "base/fields.h"
#include "base/text.h"

#include <QJsonArray>
#include <QJsonObject>
#include <QJsonValue>
#include <QMap>
#include <QUrl>
#include <QUuid>

#include <cmath>
#include <limits>
#include <optional>

// The one JSON form of records, requests and side files: ids in upper case, dates as seconds since 2001, bytes in Base64,
// absent values left out, 64-bit integers exact.
//
//   QByteArray text = encodeJson(value);
//   auto value = decodeJson<PromptImprovement>(text);       // throws JsonError
//
// A type with a form of its own specialises JsonForm.

class JsonError : public PeloraError {
public:
    JsonError();
};

enum class JsonStyle { Compact, Pretty };

// Text of a JSON value, keys sorted, "/" written as "\/".
QByteArray jsonText(const QJsonValue &value, JsonStyle style = JsonStyle::Compact);
// Parses any JSON value, also one that is no object or array. Throws JsonError.
QJsonValue parseJson(const QByteArray &text);

template<class T>
struct JsonForm;

template<class T>
QJsonValue toJson(const T &value)
{
    return JsonForm<T>::write(value);
}

template<class T>
T fromJson(const QJsonValue &value)
{
    return JsonForm<T>::read(value);
}

template<class T>
QByteArray encodeJson(const T &value, JsonStyle style = JsonStyle::Compact)
{
    return jsonText(toJson(value), style);
}

template<class T>
T decodeJson(const QByteArray &text)
{
    return fromJson<T>(parseJson(text));
}

// Decodes like decodeJson(), but returns none instead of throwing.
template<class T>
std::optional<T> decodeJsonIfValid(const QByteArray &text)
{
    try {
        return decodeJson<T>(text);
    } catch (const JsonError &) {
        return std::nullopt;
    }
}

namespace json_detail {

inline void require(bool valid)
{
    if (!valid)
        throw JsonError();
}

template<class T>
struct IsOptional : std::false_type {
};
template<class T>
struct IsOptional<std::optional<T>> : std::true_type {
};

} // namespace json_detail

template<>
struct JsonForm<QJsonValue> {
    static QJsonValue write(const QJsonValue &value) { return value; }
    static QJsonValue read(const QJsonValue &value) { return value; }
};

template<>
struct JsonForm<QJsonObject> {
    static QJsonValue write(const QJsonObject &value) { return value; }
    static QJsonObject read(const QJsonValue &value)
    {
        json_detail::require(value.isObject());
        return value.toObject();
    }
};

template<>
struct JsonForm<bool> {
    static QJsonValue write(bool value) { return value; }
    static bool read(const QJsonValue &value)
    {
        json_detail::require(value.isBool());
        return value.toBool();
    }
};

template<>
struct JsonForm<qint64> {
    static QJsonValue write(qint64 value) { return value; }
    static qint64 read(const QJsonValue &value)
    {
        json_detail::require(value.isDouble());
        // The two defaults differ only where the number is no 64-bit integer.
        json_detail::require(value.toInteger(0) == value.toInteger(1));
        return value.toInteger();
    }
};

template<>
struct JsonForm<int> {
    static QJsonValue write(int value) { return value; }
    static int read(const QJsonValue &value)
    {
        const qint64 number = fromJson<qint64>(value);
        json_detail::require(number >= std::numeric_limits<int>::min() && number <= std::numeric_limits<int>::max());
        return int(number);
    }
};

template<>
struct JsonForm<double> {
    static QJsonValue write(double value)
    {
        json_detail::require(std::isfinite(value));
        return value;
    }
    static double read(const QJsonValue &value)
    {
        json_detail::require(value.isDouble());
        return value.toDouble();
    }
};

template<>
struct JsonForm<QString> {
    static QJsonValue write(const QString &value) { return value; }
    static QString read(const QJsonValue &value)
    {
        json_detail::require(value.isString());
        return value.toString();
    }
};

template<>
struct JsonForm<QByteArray> {
    static QJsonValue write(const QByteArray &value) { return QString::fromLatin1(value.toBase64()); }
    static QByteArray read(const QJsonValue &value)
    {
        const auto decoded =
            QByteArray::fromBase64Encoding(fromJson<QString>(value).toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
        json_detail::require(bool(decoded));
        return *decoded;
    }
};

template<>
struct JsonForm<QUuid> {
    static QJsonValue write(const QUuid &value) { return uuidText(value); }
    static QUuid read(const QJsonValue &value)
    {
        const auto id = uuidFrom(fromJson<QString>(value));
        json_detail::require(id.has_value());
        return *id;
    }
};

template<>
struct JsonForm<QUrl> {
    static QJsonValue write(const QUrl &value) { return QString::fromLatin1(value.toEncoded()); }
    static QUrl read(const QJsonValue &value)
    {
        const QUrl url(fromJson<QString>(value), QUrl::StrictMode);
        json_detail::require(url.isValid());
        return url;
    }
};

template<>
struct JsonForm<Date> {
    static QJsonValue write(Date value) { return toJson(value.seconds); }
    static Date read(const QJsonValue &value) { return {fromJson<double>(value)}; }
};

template<RawEnum Enum>
struct JsonForm<Enum> {
    static QJsonValue write(Enum value) { return rawText(value); }
    static Enum read(const QJsonValue &value)
    {
        const auto found = fromRawText<Enum>(fromJson<QString>(value));
        json_detail::require(found.has_value());
        return *found;
    }
};

// An absent value inside a list is written as null; an absent field is left out by the record that holds it.
template<class T>
struct JsonForm<std::optional<T>> {
    static QJsonValue write(const std::optional<T> &value) { return value ? toJson(*value) : QJsonValue(); }
    static std::optional<T> read(const QJsonValue &value)
    {
        if (value.isNull() || value.isUndefined())
            return std::nullopt;
        return fromJson<T>(value);
    }
};

template<class T>
struct JsonForm<QList<T>> {
    static QJsonValue write(const QList<T> &list)
    {
        QJsonArray array;
        for (const T &element : list)
            array.append(toJson(element));
        return array;
    }
    static QList<T> read(const QJsonValue &value)
    {
        json_detail::require(value.isArray());
        const QJsonArray array = value.toArray();
        QList<T> list;
        list.reserve(array.size());
        for (const QJsonValue &element : array)
            list.append(fromJson<T>(element));
        return list;
    }
};

template<class T>
struct JsonForm<QMap<QString, T>> {
    static QJsonValue write(const QMap<QString, T> &map)
    {
        QJsonObject object;
        for (auto it = map.begin(); it != map.end(); ++it)
            object.insert(it.key(), toJson(it.value()));
        return object;
    }
    static QMap<QString, T> read(const QJsonValue &value)
    {
        const QJsonObject object = fromJson<QJsonObject>(value);
        QMap<QString, T> map;
        for (auto it = object.begin(); it != object.end(); ++it)
            map.insert(it.key(), fromJson<T>(it.value()));
        return map;
    }
};

template<Described Record>
struct JsonForm<Record> {
    static QJsonValue write(const Record &record)
    {
        QJsonObject object;
        forEachField<Record>([&](const auto &field) {
            const auto &value = record.*field.member;
            using Value = std::remove_cvref_t<decltype(value)>;
            if constexpr (json_detail::IsOptional<Value>::value) {
                if (!value)
                    return;
            }
            object.insert(QLatin1String(field.name), toJson(value));
        });
        return object;
    }
    static Record read(const QJsonValue &value)
    {
        const QJsonObject object = fromJson<QJsonObject>(value);
        Record record;
        forEachField<Record>([&](const auto &field) {
            using Value = std::remove_cvref_t<decltype(record.*field.member)>;
            const QJsonValue stored = object.value(QLatin1String(field.name));
            if (stored.isUndefined() && field.missing == Missing::Default)
                return;
            record.*field.member = fromJson<Value>(stored);
        });
        return record;
    }
};
