#pragma once

#include "library/field_value.h"

#include <cstring>

// Rows as bytes, value after value. A library has hundreds of thousands of rows, and people look at few of them: as records they
// would take several times the memory.
//
// A packed row begins with the number of its PackedRows among those of its table, and stays where it is.
struct PackedRows {
    std::vector<std::unique_ptr<char[]>> pages;
    std::vector<QString> texts; // those that many rows share
};

template<class Value>
inline constexpr bool isOptional = false;
template<class Value>
inline constexpr bool isOptional<std::optional<Value>> = true;
template<class Value>
inline constexpr bool isBytes = std::is_same_v<Value, QByteArray> || std::is_same_v<Value, QList<QUuid>>;

// How a text lies in a row. A number stands before it: four times its size, or that of a shared text, and the form.
enum class TextForm {
    Plain,
    Shared,
    Parts,  // the number of a shared folder, or 0, then an id or a checksum as bytes, and the rest
    Earlier // how far back in the row it stands already
};
enum class HexForm : char { None, ID, LowerID, Checksum };

class RowPacker {
public:
    explicit RowPacker(int part)
        : m_part(char(part))
    {
    }

    void begin() { m_row.assign(1, m_part); }
    const char *end(); // returns the packed row, at an odd address

    template<class Value>
    void add(const Value &value)
    {
        if constexpr (std::is_same_v<Value, qint64>) {
            addSize(quint64(value) << 1 ^ quint64(value >> 63)); // numbers below 0 are rare, and may take no more bytes
        } else {
            const auto *bytes = reinterpret_cast<const char *>(&value);
            m_row.insert(m_row.end(), bytes, bytes + sizeof value);
        }
    }
    // Adds a column of a row in the database, which is to be read as a Value.
    template<class Value>
    void copy(const Statement &row, int column)
    {
        if constexpr (isOptional<Value>) {
            m_row.push_back(char(!row.isNull(column)));
            if (!row.isNull(column))
                copy<typename Value::value_type>(row, column);
        } else if constexpr (std::is_same_v<Value, QString>) {
            addText(row.view(column));
        } else if constexpr (isBytes<Value>) {
            addBytes(row.view(column));
        } else {
            Value value{};
            RowReader(row).read(column, value);
            add(value);
        }
    }

    PackedRows rows;

private:
    void addSize(quint64 size); // small numbers take few bytes
    void addBytes(QByteArrayView bytes);
    void addText(QByteArrayView text);
    bool addParts(QByteArrayView text);
    int share(QByteArrayView text); // the number of a shared text, or -1 while it is rare

    const char m_part;
    std::vector<char> m_row;
    char *m_free = nullptr; // in the last page
    std::size_t m_left = 0;

    struct Seen {
        QByteArray text;
        int times = 0;
        int number = -1; // among the shared texts
    };
    std::vector<Seen> m_seen{2048}; // no more texts than that are shared
};

// Reads the values of a packed row in their order.
class RowUnpacker {
public:
    static int partOf(const char *row) { return quint8(*row); }
    RowUnpacker(const char *row, const std::vector<QString> &texts) // those of its part
        : m_texts(texts)
        , m_at(row + 1)
    {
    }

    template<class Value>
    void read(Value &value)
    {
        static_assert(std::is_trivially_copyable_v<Value>);
        std::memcpy(&value, m_at, sizeof value);
        m_at += sizeof value;
    }
    template<class Value>
    void read(std::optional<Value> &value)
    {
        value.reset();
        if (*m_at++)
            read(value.emplace());
    }
    void read(qint64 &value)
    {
        const quint64 size = readSize();
        value = qint64(size >> 1) ^ -qint64(size & 1);
    }
    void read(QString &value);
    void read(QByteArray &value) { value = readBytes().toByteArray(); }
    void read(QList<QUuid> &value) { value = idsFrom(readBytes()); }

    template<class Value>
    void skip()
    {
        if constexpr (std::is_same_v<Value, QString>) {
            const quint64 size = readSize();
            if (TextForm(size & 3) == TextForm::Earlier)
                readSize();
            else if (TextForm(size & 3) != TextForm::Shared)
                m_at += size >> 2;
        } else if constexpr (isBytes<Value>) {
            readBytes();
        } else if constexpr (isOptional<Value>) {
            if (*m_at++)
                skip<typename Value::value_type>();
        } else {
            Value value;
            read(value);
        }
    }

private:
    quint64 readSize()
    {
        quint64 size = 0;
        for (int shift = 0;; shift += 7) {
            const quint8 byte = quint8(*m_at++);
            size |= quint64(byte & 127) << shift;
            if (byte < 128)
                return size;
        }
    }
    QByteArrayView readBytes()
    {
        const qsizetype size = qsizetype(readSize());
        return {std::exchange(m_at, m_at + size), size};
    }

    QString readParts(const char *end);

    const std::vector<QString> &m_texts;
    const char *m_at;
};
