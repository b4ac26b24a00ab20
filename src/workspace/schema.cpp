#include "workspace/schema.h"

#include "base/date.h"
#include "model/asset.h"
#include "model/collections.h"
#include "model/links.h"
#include "model/project.h"
#include "workspace/derived_fields.h"

#include <QMap>

namespace {

template<class Value>
constexpr const char *columnType = "BLOB"; // bytes, ids
template<>
constexpr const char *columnType<bool> = "INTEGER";
template<>
constexpr const char *columnType<qint64> = "INTEGER";
template<>
constexpr const char *columnType<double> = "REAL";
template<>
constexpr const char *columnType<Date> = "REAL";
template<>
constexpr const char *columnType<QString> = "TEXT";

template<class Value>
struct ColumnOf {
    static QByteArray type() { return QByteArray(columnType<Value>) + " NOT NULL"; }
    static constexpr bool large = false;
};
template<class Value>
struct ColumnOf<std::optional<Value>> {
    static QByteArray type() { return columnType<Value>; }
    static constexpr bool large = false;
};
template<class Value>
struct ColumnOf<Stored<Value>> : ColumnOf<Value> {
    static constexpr bool large = true;
};

QByteArray quoted(const QByteArray &name)
{
    return '"' + name + '"';
}

QByteArray literal(bool value)
{
    return value ? "1" : "0";
}

QByteArray literal(const QString &value)
{
    return '\'' + value.toUtf8() + '\'';
}

template<class Record>
TableSchema schemaOf()
{
    TableSchema table{describe<Record>.name};
    QByteArrayList small;
    bool hasLarge = false;
    forEachField<Record>([&]<class Field>(const Field &field) {
        using Column = ColumnOf<typename Field::Type>;
        ColumnSchema column{field.name, Column::type()};
        if constexpr (requires { literal(Record().*field.member); }) {
            if (field.missing == Missing::Default)
                column.definition += " DEFAULT " + literal(Record().*field.member);
        }
        if (column.name == "id")
            column.definition += " UNIQUE";
        if (Column::large)
            hasLarge = true;
        else
            small.append(quoted(column.name));
        table.columns.push_back(column);
    });

    const auto derived = [&](const auto &field) {
        const QByteArray source = quoted(derivedFields<Record>.source);
        const QByteArray expression = QByteArray(field.expression).replace("%", source);
        small.append(quoted(field.name));
        table.columns.push_back({field.name, "ANY", "CASE WHEN json_valid(" + source + ") THEN " + expression + " END"});
    };
    std::apply([&](const auto &...fields) { (derived(fields), ...); }, derivedFields<Record>.fields);

    if (hasLarge)
        table.smallColumns = small.join(", ");
    return table;
}

} // namespace

QByteArray TableSchema::create(const QByteArray &as) const
{
    QByteArray statement = "CREATE TABLE " + quoted(as) + " (n INTEGER PRIMARY KEY";
    for (const ColumnSchema &column : columns)
        statement += ", " + quoted(column.name) + ' ' + column.definition;
    return statement + ") STRICT";
}

QByteArray TableSchema::createIndex() const
{
    if (smallColumns.isEmpty())
        return {};
    return "CREATE INDEX " + quoted(indexName()) + " ON " + quoted(name) + " (" + smallColumns + ')';
}

const std::vector<TableSchema> &librarySchema()
{
    static const std::vector<TableSchema> schema{schemaOf<Project>(), schemaOf<Asset>(), schemaOf<Generation>(),
        schemaOf<AssetRelationship>(), schemaOf<ReferenceAsset>(), schemaOf<GenerationJob>(), schemaOf<ContactSheet>(),
        schemaOf<SavedReference>(), schemaOf<ClipSequence>(),
        // Files that get a name, until the rows that hold it are safe.
        {"FileMove", {{"source", "TEXT NOT NULL"}, {"target", "TEXT NOT NULL"}, {"stamp", "TEXT"}}}};
    return schema;
}

void createLibraryTables(Database &database)
{
    for (const TableSchema &table : librarySchema())
        database.run(table.create() + ';' + table.createIndex());
    database.run("PRAGMA user_version = " + QByteArray::number(schemaVersion));
}

bool hasLibrarySchema(const Database &database)
{
    QMap<QString, QString> expected;
    for (const TableSchema &table : librarySchema()) {
        expected.insert(QString::fromLatin1(table.name), QString::fromUtf8(table.create()));
        if (!table.smallColumns.isEmpty())
            expected.insert(QString::fromLatin1(table.indexName()), QString::fromUtf8(table.createIndex()));
    }
    QMap<QString, QString> found;
    // SQLite's own tables, and its indexes, which have no statement.
    Statement all = database.prepare("SELECT name, sql FROM sqlite_schema WHERE sql IS NOT NULL "
                                     "AND NOT (type = 'table' AND name LIKE 'sqlite\\_%' ESCAPE '\\')");
    while (all.step())
        found.insert(all.text(0), all.text(1));
    return found == expected;
}
