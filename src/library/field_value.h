#pragma once

#include "base/database.h"
#include "base/date.h"
#include "model/stored.h"

#include <QByteArray>
#include <QList>
#include <QString>
#include <QUuid>

#include <optional>
#include <variant>
#include <vector>

// The value of a Stored field that is in the database only.
struct NotHere {
    bool operator==(const NotHere &) const = default;
};

// The value of any field of any record: edits, undo and SQL pass it on without knowing the record. std::monostate is an absent
// value.
using FieldValue = std::variant<std::monostate, bool, qint64, double, Date, QString, QByteArray, QUuid, QList<QUuid>, NotHere>;

void bindValue(Statement &statement, int parameter, const FieldValue &value);
qint64 sizeOf(const FieldValue &value); // about how many bytes the value takes

QList<QUuid> idsFrom(QByteArrayView bytes); // 16 for each

// Reads the columns of a statement's row.
class RowReader {
public:
    explicit RowReader(const Statement &row)
        : m_row(row)
    {
    }

    bool isNull(int column) const { return m_row.isNull(column); }
    void read(int column, bool &value) const { value = m_row.integer(column) != 0; }
    void read(int column, qint64 &value) const { value = m_row.integer(column); }
    void read(int column, double &value) const { value = m_row.real(column); }
    void read(int column, Date &value) const { value = {m_row.real(column)}; }
    void read(int column, QByteArray &value) const { value = m_row.bytes(column); }
    void read(int column, QString &value) const { value = m_row.text(column); }
    void read(int column, QUuid &value) const;
    void read(int column, QList<QUuid> &value) const { value = idsFrom(m_row.view(column)); }

    template<class Value>
    void read(int column, std::optional<Value> &value) const
    {
        value.reset();
        if (!isNull(column))
            read(column, value.emplace());
    }

private:
    const Statement &m_row;
};

// Converts between a field of a record and a FieldValue.
template<class Value>
struct FieldForm {
    static FieldValue wrap(const Value &value) { return value; }
    static Value unwrap(const FieldValue &value) { return std::get<Value>(value); }
};

template<class Value>
struct FieldForm<std::optional<Value>> {
    static FieldValue wrap(const std::optional<Value> &value) { return value ? FieldValue(*value) : FieldValue(); }
    static std::optional<Value> unwrap(const FieldValue &value)
    {
        if (const Value *present = std::get_if<Value>(&value))
            return *present;
        return std::nullopt;
    }
};

template<class Value>
struct FieldForm<Stored<Value>> {
    static FieldValue wrap(const Stored<Value> &value)
    {
        return value.unsaved() ? FieldForm<Value>::wrap(*value.unsaved()) : FieldValue(NotHere());
    }
    static Stored<Value> unwrap(const FieldValue &value)
    {
        if (std::holds_alternative<NotHere>(value))
            return Stored<Value>::saved();
        return FieldForm<Value>::unwrap(value);
    }
};
