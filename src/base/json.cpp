/*
 * Reads JSON text into a Qt value and writes a value back as text, in one line or indented. The
 * writer calls itself for nested values and appends to one buffer. separate() and close() keep the
 * depth between them: an object or array that isn't empty adds one level and takes it away again.
 */
#include "base/json.h"

#include <QJsonDocument>

JsonError::JsonError()
    : PeloraError(u"The data couldn’t be read because it isn’t in the correct format."_s)
{
}

QJsonValue parseJson(const QByteArray &text)
{
    // QJsonDocument takes only objects and arrays at the top.
    QJsonParseError error;
    // As the content of an array, "5" becomes "[5]" and passes; empty text and "1,2" give arrays
    // of 0 and 2 elements and are refused.
    const QJsonDocument document = QJsonDocument::fromJson('[' + text + ']', &error);
    if (error.error != QJsonParseError::NoError || document.array().size() != 1)
        throw JsonError();
    return document.array().first();
}

namespace {

class Writer {
public:
    explicit Writer(JsonStyle style)
        : m_pretty(style == JsonStyle::Pretty)
    {
    }

    void write(const QJsonValue &value)
    {
        switch (value.type()) {
        case QJsonValue::Object:
            writeObject(value.toObject());
            break;
        case QJsonValue::Array:
            writeArray(value.toArray());
            break;
        case QJsonValue::String:
            writeString(value.toString());
            break;
        case QJsonValue::Bool:
            text += value.toBool() ? "true" : "false";
            break;
        case QJsonValue::Double:
            writeNumber(value);
            break;
        case QJsonValue::Null:
        // Undefined has no form of its own in JSON.
        case QJsonValue::Undefined:
            text += "null";
            break;
        }
    }

    QByteArray text;

private:
    void writeObject(const QJsonObject &object)
    {
        text += '{';
        // QJsonObject keeps its keys sorted.
        for (auto it = object.begin(); it != object.end(); ++it) {
            separate(it == object.begin());
            writeString(it.key());
            text += m_pretty ? " : " : ":";
            write(it.value());
        }
        close('}');
    }

    void writeArray(const QJsonArray &array)
    {
        text += '[';
        for (auto it = array.begin(); it != array.end(); ++it) {
            separate(it == array.begin());
            write(*it);
        }
        close(']');
    }

    // Goes before each element: the first one opens a level, later ones bring the comma.
    void separate(bool first)
    {
        if (!first)
            text += ',';
        else
            ++m_depth;
        newLine();
    }

    void close(char bracket)
    {
        // If the last character is still an opening bracket, nothing was written since, so the
        // depth never rose and "{}" stays together. A string ends with its quote, so its text
        // can't be mistaken for a bracket.
        const char last = text.back();
        if (last != '{' && last != '[') {
            --m_depth;
            newLine();
        }
        text += bracket;
    }

    void newLine()
    {
        // Depth 2 gives a line break and 4 spaces.
        if (m_pretty)
            text += '\n' + QByteArray(2 * m_depth, ' ');
    }

    void writeString(const QString &string)
    {
        text += '"';
        for (const char c : string.toUtf8()) {
            switch (c) {
            case '"':
                text += "\\\"";
                break;
            case '\\':
                text += "\\\\";
                break;
            case '/':
                text += "\\/";
                break;
            case '\b':
                text += "\\b";
                break;
            case '\f':
                text += "\\f";
                break;
            case '\n':
                text += "\\n";
                break;
            case '\r':
                text += "\\r";
                break;
            case '\t':
                text += "\\t";
                break;
            default:
                if (static_cast<unsigned char>(c) < 0x20)
                    text += "\\u00" + QByteArray(1, c).toHex();
                else
                    text += c;
            }
        }
        text += '"';
    }

    void writeNumber(const QJsonValue &value)
    {
        // toInteger() gives back its argument when the number isn't an integer: 2.5 yields 0 and
        // 1, which differ, while 7 yields 7 twice. Large integers keep digits this way that a
        // double would lose.
        if (value.toInteger(0) == value.toInteger(1))
            text += QByteArray::number(value.toInteger());
        else
            text += QByteArray::number(value.toDouble(), 'g', QLocale::FloatingPointShortest);
    }

    bool m_pretty;
    int m_depth = 0;
};

} // namespace

QByteArray jsonText(const QJsonValue &value, JsonStyle style)
{
    Writer writer(style);
    writer.write(value);
    return writer.text;
}
