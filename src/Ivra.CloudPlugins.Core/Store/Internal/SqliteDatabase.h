#pragma once
#include <QDateTime>
#include <QHash>
#include <QVariantMap>
#include <memory>
#include <optional>

#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Platform/Storage/FilePath.h"

struct sqlite3;
struct sqlite3_stmt;

namespace Ivra::Cloud::Core {

/// The file is no database, or a broken one.
class DamagedDatabaseException : public IOException {
 public:
  using IOException::IOException;
};

/// One connection to an SQLite file, for one thread at a time. Failures are `IOException`s.
class SqliteDatabase {
 public:
  explicit SqliteDatabase(const FilePath& file);
  SqliteDatabase(const SqliteDatabase&) = delete;
  ~SqliteDatabase();

  /// A statement under way: `for (auto row = database.Query("SELECT …", id); row.Next();) row.Get(0, name);`
  class Row {
   public:
    Row(Row&& other) noexcept : _database(other._database), _statement(std::exchange(other._statement, nullptr)) {}
    ~Row();

    bool Next();

    void Get(int column, QString& value) const;
    void Get(int column, QByteArray& value) const;
    void Get(int column, QDateTime& value) const;
    void Get(int column, QVariantMap& value) const;
    template <class T>
      requires std::is_arithmetic_v<T> || std::is_enum_v<T>
    void Get(int column, T& value) const {
      value = static_cast<T>(integer(column));
    }
    template <class T>
    void Get(int column, std::optional<T>& value) const {
      if (isNull(column)) return value.reset();
      Get(column, value.emplace());
    }
    template <class T>
    T As(int column) const {
      T value{};
      Get(column, value);
      return value;
    }

   private:
    friend class SqliteDatabase;
    Row(SqliteDatabase& database, sqlite3_stmt* statement) : _database(&database), _statement(statement) {}

    bool isNull(int column) const;
    qint64 integer(int column) const;

    SqliteDatabase* _database;
    sqlite3_stmt* _statement;
  };

  /// The text is a constant: it names the prepared statement, which is kept.
  template <class... Args>
  Row Query(const QByteArray& sql, const Args&... arguments) {
    sqlite3_stmt* statement = prepare(sql);
    [[maybe_unused]] int index = 0;
    (bind(statement, ++index, arguments), ...);
    return Row(*this, statement);
  }
  template <class... Args>
  void Run(const QByteArray& sql, const Args&... arguments) {
    Query(sql, arguments...).Next();
  }

  /// `Run` with the record's fields before the other arguments.
  template <class Record, class... Args>
  void Store(const QByteArray& sql, const Record& record, const Args&... arguments) {
    sqlite3_stmt* statement = prepare(sql);
    int index = 0;
    const auto field = [&](const char*, const auto& value) { bind(statement, ++index, value); };
    Record::Fields(field, record);
    (bind(statement, ++index, arguments), ...);
    Row(*this, statement).Next();
  }

  /// All of `work` or nothing of it.
  template <class Work>
  auto Transaction(Work work) {
    Run("BEGIN IMMEDIATE");
    try {
      if constexpr (std::is_void_v<std::invoke_result_t<Work&>>) {
        work();
        Run("COMMIT");
      } else {
        auto result = work();
        Run("COMMIT");
        return result;
      }
    } catch (...) {
      rollBack();
      throw;
    }
  }

 private:
  void close() noexcept;
  sqlite3_stmt* prepare(const QByteArray& sql);
  void rollBack() noexcept;
  void check(int code) const;

  static void bind(sqlite3_stmt* statement, int index, qint64 value);
  static void bind(sqlite3_stmt* statement, int index, const QString& value);
  static void bind(sqlite3_stmt* statement, int index, const QByteArray& value);
  static void bind(sqlite3_stmt* statement, int index, const QDateTime& value);
  static void bind(sqlite3_stmt* statement, int index, const QVariantMap& value);
  template <class T>
    requires std::is_arithmetic_v<T> || std::is_enum_v<T>
  static void bind(sqlite3_stmt* statement, int index, T value) {
    bind(statement, index, static_cast<qint64>(value));
  }
  /// A statement begins with nothing bound.
  template <class T>
  static void bind(sqlite3_stmt* statement, int index, const std::optional<T>& value) {
    if (value) bind(statement, index, *value);
  }

  FilePath _file;
  sqlite3* _handle = nullptr;
  QHash<QByteArray, sqlite3_stmt*> _statements;
};

/// Deletes the file with what SQLite keeps beside it.
void DeleteDatabase(const FilePath& file);

}  // namespace Ivra::Cloud::Core
