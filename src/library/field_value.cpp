/*
 * Carries field values into SQL statements and back. An id is written as its 16 bytes, and a list
 * of ids as those bytes in a row, which idsFrom() splits again.
 */
#include "library/field_value.h"

#include "base/text.h"

#include <stdexcept>

namespace {

// Joins several lambdas into one overload set for std::visit. A lambda for an exact type wins over
// the generic one, which takes what is left.
template<class... Functions>
struct Visitor : Functions... {
    using Functions::operator()...;
};
template<class... Functions>
Visitor(Functions...) -> Visitor<Functions...>;

} // namespace

void bindValue(Statement &statement, int parameter, const FieldValue &value)
{
    std::visit(
        Visitor{[&](const auto &plain) { statement.bind(parameter, plain); },
            [&](std::monostate) { statement.bindNull(parameter); }, [&](bool flag) { statement.bind(parameter, qint64(flag)); },
            [&](Date date) { statement.bind(parameter, date.seconds); },
            [&](const QUuid &id) { statement.bind(parameter, id.toRfc4122()); },
            [&](const QList<QUuid> &ids) {
                QByteArray bytes;
                for (const QUuid &id : ids)
                    bytes += id.toRfc4122();
                statement.bind(parameter, bytes);
            },
            [&](NotHere) { throw std::logic_error("A stored value must be read before it can be written"); }},
        value);
}

// Text counts its UTF-16 units rather than bytes, and types without a case of their own count as
// 8. Three ids give 48.
qint64 sizeOf(const FieldValue &value)
{
    return std::visit(Visitor{[](const auto &) { return qint64(8); }, [](const QString &text) { return qint64(text.size()); },
                          [](const QByteArray &bytes) { return qint64(bytes.size()); }, [](const QUuid &) { return qint64(16); },
                          [](const QList<QUuid> &ids) { return qint64(ids.size() * 16); }},
        value);
}

// Text that is no id gives a null one instead of an error.
void RowReader::read(int column, QUuid &value) const
{
    // Out of JSON it comes as text.
    if (m_row.isText(column))
        value = uuidFrom(m_row.text(column)).value_or(QUuid());
    else
        value = QUuid::fromRfc4122(m_row.view(column));
}

// A rest shorter than 16 bytes is ignored: 40 bytes give two ids.
QList<QUuid> idsFrom(QByteArrayView bytes)
{
    QList<QUuid> ids;
    ids.reserve(bytes.size() / 16);
    for (; bytes.size() >= 16; bytes = bytes.sliced(16))
        ids.append(QUuid::fromRfc4122(bytes.first(16)));
    return ids;
}
