#include "base/database.h"

#include <QFile>
#include <QFileInfo>

#include <sqlite3.h>

DatabaseError::DatabaseError(const QString &what, int code)
    : PeloraError(what)
    , code(code)
{
}

bool DatabaseError::isDamaged() const
{
    return (code & 0xff) == SQLITE_CORRUPT || (code & 0xff) == SQLITE_NOTADB;
}

[[noreturn]] static void fail(sqlite3 *database, int code)
{
    throw DatabaseError(QString::fromUtf8(database ? sqlite3_errmsg(database) : sqlite3_errstr(code)), code);
}

void Statement::Finalizer::operator()(sqlite3_stmt *statement) const
{
    sqlite3_finalize(statement);
}

static void check(sqlite3_stmt *statement, int code)
{
    if (code != SQLITE_OK)
        fail(sqlite3_db_handle(statement), code);
}

void Statement::bindNull(int parameter)
{
    check(m_statement.get(), sqlite3_bind_null(m_statement.get(), parameter + 1));
}

void Statement::bind(int parameter, qint64 value)
{
    check(m_statement.get(), sqlite3_bind_int64(m_statement.get(), parameter + 1, value));
}

void Statement::bind(int parameter, double value)
{
    check(m_statement.get(), sqlite3_bind_double(m_statement.get(), parameter + 1, value));
}

void Statement::bind(int parameter, const QString &value)
{
    const QByteArray text = value.toUtf8();
    check(m_statement.get(),
        sqlite3_bind_text64(m_statement.get(), parameter + 1, text.constData(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8));
}

void Statement::bind(int parameter, const QByteArray &value)
{
    // Without an address SQLite binds null instead of no bytes; constData() always has one.
    check(m_statement.get(),
        sqlite3_bind_blob64(m_statement.get(), parameter + 1, value.constData(), value.size(), SQLITE_TRANSIENT));
}

bool Statement::step()
{
    const int code = sqlite3_step(m_statement.get());
    if (code == SQLITE_ROW)
        return true;
    if (code != SQLITE_DONE) {
        sqlite3 *database = sqlite3_db_handle(m_statement.get());
        const DatabaseError error(QString::fromUtf8(sqlite3_errmsg(database)), sqlite3_extended_errcode(database));
        sqlite3_reset(m_statement.get());
        throw error;
    }
    sqlite3_reset(m_statement.get());
    return false;
}

void Statement::run()
{
    while (step()) { }
}

bool Statement::isNull(int column) const
{
    return sqlite3_column_type(m_statement.get(), column) == SQLITE_NULL;
}

bool Statement::isText(int column) const
{
    return sqlite3_column_type(m_statement.get(), column) == SQLITE_TEXT;
}

qint64 Statement::integer(int column) const
{
    return sqlite3_column_int64(m_statement.get(), column);
}

double Statement::real(int column) const
{
    return sqlite3_column_double(m_statement.get(), column);
}

QByteArrayView Statement::view(int column) const
{
    const char *start = static_cast<const char *>(sqlite3_column_blob(m_statement.get(), column));
    return {start, sqlite3_column_bytes(m_statement.get(), column)};
}

QString Statement::text(int column) const
{
    const QByteArrayView bytes = view(column);
    return bytes.isEmpty() ? u""_s : QString::fromUtf8(bytes);
}

QByteArray Statement::bytes(int column) const
{
    return view(column).toByteArray();
}

void Database::Closer::operator()(sqlite3 *database) const
{
    // Also with statements left: the last of them closes it.
    sqlite3_close_v2(database);
}

// Once SQLite has undone what the journal of a change to several databases holds, it deletes the file that the journal names,
// wherever that lies. Such a journal ends with this mark, and ours are never of that kind. A pipe in its place would block.
static bool hasForeignJournal(const QString &path)
{
    QFile journal(path + u"-journal"_s);
    if (!journal.exists())
        return false;
    if (!QFileInfo(journal).isFile() || !journal.open(QFile::ReadOnly))
        return true;
    journal.seek(std::max<qint64>(0, journal.size() - 8));
    return journal.readAll() == "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7";
}

Database::Database(const QString &path, Open mode)
{
    // Counting its memory takes a lock for which all connections wait.
    [[maybe_unused]] static const int uncounted = sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);
    if (hasForeignJournal(path))
        fail(nullptr, SQLITE_CORRUPT);
    int flags = SQLITE_OPEN_NOFOLLOW | SQLITE_OPEN_NOMUTEX | SQLITE_OPEN_EXRESCODE;
    flags |= mode == Open::ToRead || mode == Open::WithoutLog ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE;
    if (mode == Open::New)
        flags |= SQLITE_OPEN_CREATE;
    QByteArray name = QFile::encodeName(path);
    if (mode == Open::WithoutLog) {
        flags |= SQLITE_OPEN_URI;
        name = "file:" + name.toPercentEncoding("/") + "?immutable=1";
    }
    sqlite3 *database = nullptr;
    const int code = sqlite3_open_v2(name.constData(), &database, flags, nullptr);
    m_database.reset(database);
    if (code != SQLITE_OK)
        fail(database, code);

    sqlite3_db_config(database, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
    sqlite3_db_config(database, SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);
    sqlite3_db_config(database, SQLITE_DBCONFIG_ENABLE_TRIGGER, 0, nullptr);
    sqlite3_db_config(database, SQLITE_DBCONFIG_ENABLE_VIEW, 0, nullptr);
    sqlite3_limit(database, SQLITE_LIMIT_ATTACHED, 0);
    // A mapped file that a disk fails to read, or somebody cuts short, would end the program.
    run("PRAGMA mmap_size = 0; PRAGMA cell_size_check = ON");
}

void Database::run(const QByteArray &statements)
{
    if (sqlite3_exec(m_database.get(), statements.constData(), nullptr, nullptr, nullptr) != SQLITE_OK)
        fail(m_database.get(), sqlite3_extended_errcode(m_database.get()));
}

void Database::transaction(const std::function<void()> &changes)
{
    run("BEGIN IMMEDIATE");
    try {
        changes();
        run("COMMIT");
    } catch (...) {
        // Some failures have ended it already.
        if (!sqlite3_get_autocommit(m_database.get()))
            sqlite3_exec(m_database.get(), "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
}

Statement Database::prepare(const QByteArray &statement) const
{
    sqlite3_stmt *prepared = nullptr;
    const int code = sqlite3_prepare_v3(
        m_database.get(), statement.constData(), int(statement.size()), SQLITE_PREPARE_PERSISTENT, &prepared, nullptr);
    if (code != SQLITE_OK)
        fail(m_database.get(), code);
    return Statement(prepared);
}

qint64 Database::integer(const QByteArray &query) const
{
    Statement statement = prepare(query);
    return statement.step() ? statement.integer(0) : 0;
}

bool Database::copyTo(Database &target) const
{
    sqlite3_backup *copy = sqlite3_backup_init(target.handle(), "main", handle(), "main");
    if (!copy)
        fail(target.handle(), sqlite3_extended_errcode(target.handle()));
    const int step = sqlite3_backup_step(copy, -1);
    const int end = sqlite3_backup_finish(copy);
    if ((step & 0xff) == SQLITE_BUSY || (step & 0xff) == SQLITE_LOCKED)
        return false;
    if (step != SQLITE_DONE || end != SQLITE_OK)
        fail(target.handle(), end != SQLITE_OK ? end : step);
    return true;
}

QString Database::faults() const
{
    try {
        Statement check = prepare("PRAGMA quick_check(1)");
        const QString found = check.step() ? check.text(0) : QString();
        return found == QLatin1String("ok") ? QString() : found + QLatin1Char('.');
    } catch (const DatabaseError &error) {
        // A failing or full disk says nothing about the file.
        if (!error.isDamaged() && error.code != SQLITE_ERROR)
            throw;
        return error.message();
    }
}
