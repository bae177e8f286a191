/*
 * Wraps the SQLite C interface: statements are prepared once per text, bound, stepped through a
 * `Row` and reset when that row goes away. Result codes from opening, preparing and stepping pass
 * through `check`, which turns failures into exceptions. Absent values travel as NULL in both
 * directions.
 */
#include "Ivra.CloudPlugins.Core/Store/Internal/SqliteDatabase.h"

#include <sqlite3.h>
#include <QCborMap>

#include "Ivra.Framework/Storage/Disk/Disk.h"

namespace Ivra::Cloud::Core {
namespace {

/// Another process may be at work on the same file.
constexpr int BusyMilliseconds = 20'000;

}  // namespace

SqliteDatabase::SqliteDatabase(const FilePath& file) : _file(file) {
  constexpr int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;
  try {
    check(sqlite3_open_v2(file.ToString().toUtf8().constData(), &_handle, flags, nullptr));
    sqlite3_busy_timeout(_handle, BusyMilliseconds);
    Run("PRAGMA journal_mode=wal");
    Run("PRAGMA synchronous=normal");
  } catch (...) {
    // The destructor does not run when a constructor throws, so the handle must be released here.
    close();
    throw;
  }
}

SqliteDatabase::~SqliteDatabase() { close(); }

void SqliteDatabase::close() noexcept {
  // Statements go first: `sqlite3_close` refuses to close a connection that still has any.
  for (sqlite3_stmt* statement : std::as_const(_statements)) sqlite3_finalize(statement);
  sqlite3_close(_handle);
}

sqlite3_stmt* SqliteDatabase::prepare(const QByteArray& sql) {
  // Equal texts share one statement, so a query must not be started again while a `Row` of the
  // same text is still being read.
  sqlite3_stmt*& statement = _statements[sql];
  if (!statement) {
    const int code = sqlite3_prepare_v2(_handle, sql.constData(), -1, &statement, nullptr);
    // Drops the empty entry, so a later call prepares again instead of finding a null statement.
    if (code != SQLITE_OK) _statements.remove(sql);
    check(code);
  }
  return statement;
}

void SqliteDatabase::rollBack() noexcept {
  // SQLite ends the transaction by itself after some errors, such as a full disk; autocommit is
  // then on again and there is nothing to roll back.
  if (!sqlite3_get_autocommit(_handle)) sqlite3_exec(_handle, "ROLLBACK", nullptr, nullptr, nullptr);
}

void SqliteDatabase::check(int code) const {
  if (code == SQLITE_OK || code == SQLITE_ROW || code == SQLITE_DONE) return;
  const QString message = _file.ToString() + ": " + QString::fromUtf8(_handle ? sqlite3_errmsg(_handle) : "no memory");
  // A missing table or column means that somebody else has made the file.
  if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB || code == SQLITE_ERROR) throw DamagedDatabaseException(message);
  if (code == SQLITE_FULL) throw DiskFullException(message);
  throw IOException(message);
}

SqliteDatabase::Row::~Row() {
  if (!_statement) return;
  // The reset ends the read or write that the statement holds open. Clearing matters because
  // `bind` skips absent values, which would otherwise keep those of the previous call.
  sqlite3_reset(_statement);
  sqlite3_clear_bindings(_statement);
}

bool SqliteDatabase::Row::Next() {
  const int code = sqlite3_step(_statement);
  _database->check(code);
  return code == SQLITE_ROW;
}

bool SqliteDatabase::Row::isNull(int column) const { return sqlite3_column_type(_statement, column) == SQLITE_NULL; }

qint64 SqliteDatabase::Row::integer(int column) const { return sqlite3_column_int64(_statement, column); }

void SqliteDatabase::Row::Get(int column, QString& value) const {
  const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(_statement, column));
  // The length is asked for after the text, since fetching the text may convert the value and
  // change its byte count.
  value = text ? QString::fromUtf8(text, sqlite3_column_bytes(_statement, column)) : QString();
}

void SqliteDatabase::Row::Get(int column, QByteArray& value) const {
  const auto* bytes = static_cast<const char*>(sqlite3_column_blob(_statement, column));
  value = QByteArray(bytes, sqlite3_column_bytes(_statement, column));
}

void SqliteDatabase::Row::Get(int column, QDateTime& value) const {
  value = isNull(column) ? QDateTime() : QDateTime::fromMSecsSinceEpoch(integer(column), Qt::UTC);
}

void SqliteDatabase::Row::Get(int column, QVariantMap& value) const {
  value = isNull(column) ? QVariantMap() : QCborValue::fromCbor(As<QByteArray>(column)).toMap().toVariantMap();
}

void SqliteDatabase::bind(sqlite3_stmt* statement, int index, qint64 value) {
  sqlite3_bind_int64(statement, index, value);
}

void SqliteDatabase::bind(sqlite3_stmt* statement, int index, const QString& value) {
  // Left unbound, the parameter is NULL and reads back as a null string; an empty string that is
  // not null is stored as text.
  if (value.isNull()) return;
  const QByteArray text = value.toUtf8();
  // `SQLITE_TRANSIENT` makes SQLite copy the bytes, as `text` is gone before the statement runs.
  sqlite3_bind_text(statement, index, text.constData(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
}

void SqliteDatabase::bind(sqlite3_stmt* statement, int index, const QByteArray& value) {
  sqlite3_bind_blob(statement, index, value.constData(), static_cast<int>(value.size()), SQLITE_TRANSIENT);
}

void SqliteDatabase::bind(sqlite3_stmt* statement, int index, const QDateTime& value) {
  if (value.isValid()) sqlite3_bind_int64(statement, index, value.toMSecsSinceEpoch());
}

void SqliteDatabase::bind(sqlite3_stmt* statement, int index, const QVariantMap& value) {
  // An empty map is stored as NULL, which `Get` turns back into an empty map.
  if (!value.isEmpty()) bind(statement, index, QCborValue(QCborMap::fromVariantMap(value)).toCbor());
}

void DeleteDatabase(const FilePath& file) {
  // The main file goes last, so that stopping halfway cannot leave an old log beside a new
  // database of the same name.
  for (const char* suffix : {"-wal", "-shm", ""}) Disk::Delete(FilePath(file.ToString() + suffix));
}

}  // namespace Ivra::Cloud::Core
