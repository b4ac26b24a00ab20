#pragma once

#include "base/error.h"

#include <QByteArray>
#include <QString>

#include <functional>
#include <memory>

struct sqlite3;
struct sqlite3_stmt;

// A failure in SQLite's own words. `code` is its result code.
class DatabaseError : public PeloraError {
public:
    DatabaseError(const QString &what, int code);
    const int code;

    bool isDamaged() const; // the file is no database, or not whole
};

// A prepared statement. Parameters and columns both count from 0.
//
//   Statement byKind = database.prepare("SELECT name, size FROM File WHERE kind = ?");
//   byKind.bind(0, kind);
//   while (byKind.step())
//       use(byKind.text(0), byKind.integer(1));
class Statement {
public:
    void bindNull(int parameter);
    void bind(int parameter, qint64 value);
    void bind(int parameter, double value);
    void bind(int parameter, const QString &value); // a null string is bound as an empty text
    void bind(int parameter, const QByteArray &value);

    bool step(); // goes to the next row; after the last one it returns false, and the statement can run again
    void run();  // steps through all rows

    bool isNull(int column) const;
    bool isText(int column) const;
    qint64 integer(int column) const;
    double real(int column) const;
    QString text(int column) const;
    QByteArray bytes(int column) const;
    QByteArrayView view(int column) const; // the text or bytes, valid until the next step

private:
    friend class Database;
    struct Finalizer {
        void operator()(sqlite3_stmt *statement) const;
    };
    explicit Statement(sqlite3_stmt *statement)
        : m_statement(statement)
    {
    }
    std::unique_ptr<sqlite3_stmt, Finalizer> m_statement;
};

// One connection to an SQLite file, used by one thread at a time. The file may come from a stranger: nothing in it runs.
class Database {
public:
    enum class Open { ToRead, ToWrite, New, WithoutLog }; // the last reads the file alone, and changes nothing
    // The path must be free of links, like Folder::absolute().
    Database(const QString &path, Open mode);

    void run(const QByteArray &statements);
    void transaction(const std::function<void()> &changes); // saves all of the changes or none
    Statement prepare(const QByteArray &statement) const;
    qint64 integer(const QByteArray &query) const; // the first value of the query's first row

    // Copies everything, as of one moment, into another database. False when another connection keeps it busy.
    bool copyTo(Database &target) const;
    // Reads every page, and returns the first fault that it finds, or an empty text.
    QString faults() const;

    sqlite3 *handle() const { return m_database.get(); }

private:
    struct Closer {
        void operator()(sqlite3 *database) const;
    };
    std::unique_ptr<sqlite3, Closer> m_database;
};
