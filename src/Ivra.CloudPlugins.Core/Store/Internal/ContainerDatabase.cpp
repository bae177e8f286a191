/*
 * Keeps a container's record, its tree of items and its small files in one SQLite file. The public
 * methods pass their work to `guarded`, which opens the file where needed and, if it is damaged,
 * makes a new one and runs the work again. The private helpers rely on an open database and are
 * called from inside such work. The tree is held in the rows themselves, each naming the folder
 * that lists it; changes that could tie a folder into itself are checked before their transaction
 * ends. Ids in `written` are newer than the data being stored and are left as they are.
 */
#include "Ivra.CloudPlugins.Core/Store/Internal/ContainerDatabase.h"

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Cloud::Core {
namespace {

constexpr Logger logger{"CloudContainerStore"};

/// Stands in the file's header: another number means another program, or another form of these tables.
constexpr int FormatVersion = 1;

// Runs `Fields` on an empty record just to collect the names, so tables, statements and reading
// share one order. A field added, removed or moved there changes the table, and `FormatVersion`
// must then change too: `open` takes a file with the same number as it stands.
template <class Record>
QByteArrayList columnsOf() {
  QByteArrayList columns;
  const Record record;
  const auto field = [&](const char* name, const auto&) { columns.append(name); };
  Record::Fields(field, record);
  return columns;
}

// For 3 the text "?,?,?," loses its last comma and becomes "?,?,?".
QByteArray places(qsizetype count) { return QByteArray("?,").repeated(count).chopped(1); }

const QByteArrayList& itemColumns() {
  static const QByteArrayList columns = columnsOf<CloudItem>();
  return columns;
}

// Which folder lists an item, and where in its list, stands with the item: "ListedIn" and "Position". A folder whose
// list is known has "IsListed". The place where the change feed goes on stands apart from the other metadata, because
// it outlasts changes of the folder.
QByteArray createTables() {
  // `open` splits this text at each semicolon, so none may stand inside a statement. NOCASE on the
  // file's name makes "A.txt" and "a.txt" the same row, for the letters A to Z.
  return "CREATE TABLE CloudItem(" + itemColumns().join(',') +
         ",Metadata,DeltaToken,ListedIn,Position INTEGER,IsListed INTEGER,PRIMARY KEY(Id));"
         "CREATE INDEX CloudItemPlace ON CloudItem(ListedIn,Position);"
         "CREATE TABLE CloudContainer(" +
         columnsOf<CloudContainer>().join(',') +
         ");"
         "CREATE TABLE _files(Name TEXT PRIMARY KEY COLLATE NOCASE,Content BLOB,Modified INTEGER);";
}

QByteArray putStatement() {
  const qsizetype count = itemColumns().size();
  // Numbers the values that follow the item's columns: Metadata 1, DeltaToken 2, ListedIn 3,
  // Position 4, IsListed 5. With 16 columns `number(3)` is "?19", which lets the statement use a
  // bound value a second time.
  const auto number = [&](int after) { return '?' + QByteArray::number(count + after); };
  QByteArray updates;
  for (const QByteArray& column : itemColumns()) updates += column + "=excluded." + column + ',';
  // A new row without a position goes behind the last of its folder: after 4 comes 5, and in an
  // empty folder 0. For a known row the bare column names mean the old values, even those assigned
  // earlier in the list, so the dates and sizes really are compared old against new. A NULL for
  // ListedIn or DeltaToken keeps the old one, the same folder without a position keeps the place,
  // and IsListed can only rise.
  return "INSERT INTO CloudItem(" + itemColumns().join(',') +
         ",Metadata,DeltaToken,ListedIn,Position,IsListed) VALUES(" + places(count) +
         ",?,?,?,COALESCE(?,(SELECT Position+1 FROM CloudItem WHERE ListedIn=" + number(3) +
         " ORDER BY Position DESC LIMIT 1),0),?) ON CONFLICT(Id) DO UPDATE SET " + updates +
         // What the application noted on an item ends when the item changes.
         "Metadata=CASE WHEN excluded.Metadata IS NULL AND LastModifiedDateTime IS excluded.LastModifiedDateTime"
         " AND Size IS excluded.Size THEN Metadata ELSE excluded.Metadata END,"
         "DeltaToken=COALESCE(excluded.DeltaToken,DeltaToken),"
         "Position=CASE WHEN excluded.ListedIn IS NULL OR (" +
         number(4) +
         " IS NULL AND ListedIn IS excluded.ListedIn) THEN Position ELSE excluded.Position END,"
         "ListedIn=COALESCE(excluded.ListedIn,ListedIn),IsListed=MAX(IsListed,excluded.IsListed)";
}

/// With the item's columns first, then "Metadata" and "DeltaToken".
QByteArray selectItems(const char* rest) {
  return "SELECT " + itemColumns().join(',') + ",Metadata,DeltaToken,IsListed FROM CloudItem " + rest;
}

// Reads by position, so the query must come from `selectItems`. The token returns to the metadata
// here, where callers look for it.
CloudItem readItem(const SqliteDatabase::Row& row) {
  CloudItem item;
  int column = 0;
  const auto field = [&](const char*, auto& value) { row.Get(column++, value); };
  CloudItem::Fields(field, item);
  row.Get(column++, item.Metadata);
  if (const auto token = row.As<std::optional<QString>>(column)) item.Metadata[DeltaTokenKey] = *token;
  return item;
}

// With 16 item columns, counted from 0, Metadata is 16, DeltaToken 17 and IsListed 18.
int isListedColumn() { return static_cast<int>(itemColumns().size()) + 2; }

}  // namespace

/// Runs the work once more where the file turns out to be damaged: the cloud has all that was in it.
template <class Work>
auto ContainerDatabase::guarded(Work work) {
  // The work may run twice, so it must be repeatable: lists it fills belong inside it, and it must
  // not move away what it captured. Opening lies in the `try` as well, so a file that is damaged
  // from the start is also replaced.
  try {
    if (!_database) open();
    return work();
  } catch (const DamagedDatabaseException&) {
    logger.Warn("The local copy cannot be read and begins anew", std::current_exception());
  }
  // Outside the `try`, so a second failure goes to the caller and cannot start an endless round.
  recreate();
  return work();
}

ContainerDatabase::ContainerDatabase(FilePath file) : _file(std::move(file)) {
  // Work that does nothing still opens the file, so damage shows here, on the background thread,
  // and not at the first query.
  guarded([] {});
}

void ContainerDatabase::open() {
  // Becomes `_database` only when the tables are in order. If anything throws before that, the
  // member stays empty and the next call opens anew.
  auto database = std::make_unique<SqliteDatabase>(_file);
  const auto number = [&](const char* sql) {
    auto row = database->Query(sql);
    return row.Next() ? row.As<int>(0) : 0;
  };
  database->Transaction([&] {
    // A file with the right number is used as it is. A new one has number 0 and no tables, so it
    // gets them below. Tables under any other number count as damage, and `guarded` replaces the
    // file.
    if (number("PRAGMA user_version") == FormatVersion) return;
    if (number("SELECT COUNT(*) FROM sqlite_master") > 0) throw DamagedDatabaseException(_file.ToString());
    for (const QByteArray& statement : createTables().split(';'))
      if (!statement.isEmpty()) database->Run(statement);
    database->Run("PRAGMA user_version=" + QByteArray::number(FormatVersion));
  });
  _database = std::move(database);
}

void ContainerDatabase::recreate() {
  std::optional<CloudContainer> saved;
  try {
    // Only a file that could be opened can still give up its record. If even that cannot be read,
    // the new database starts without one.
    if (_database) saved = container();
  } catch (const Exception&) {
    logger.Debug("The container's record is lost too", std::current_exception());
  }
  // The file has to be closed before it is deleted.
  _database.reset();
  logger.Info("Deleting database file at " + _file.ToString() + "...");
  DeleteDatabase(_file);
  open();
  if (!saved) return;
  logger.Info("Restoring CloudContainer...");
  putContainer(*saved);
}

std::optional<CloudContainer> ContainerDatabase::container() {
  static const QByteArray sql = "SELECT " + columnsOf<CloudContainer>().join(',') + " FROM CloudContainer";
  auto row = _database->Query(sql);
  if (!row.Next()) return std::nullopt;
  CloudContainer record;
  int column = 0;
  const auto field = [&](const char*, auto& value) { row.Get(column++, value); };
  CloudContainer::Fields(field, record);
  return record;
}

void ContainerDatabase::putContainer(const CloudContainer& container) {
  static const QByteArray columns = columnsOf<CloudContainer>().join(',');
  // Six columns are joined by five commas, hence the one added.
  static const QByteArray sql =
      "INSERT INTO CloudContainer(" + columns + ") VALUES(" + places(columns.count(',') + 1) + ')';
  // The table has no key, so emptying it first is what keeps it to one record. In a transaction, a
  // failed insert does not cost the old one.
  _database->Transaction([&] {
    _database->Run("DELETE FROM CloudContainer");
    _database->Store(sql, container);
  });
}

std::optional<CloudContainer> ContainerDatabase::Container() {
  return guarded([this] { return container(); });
}

CloudContainer ContainerDatabase::SetContainer(CloudContainer record) {
  return guarded([&] {
    const CloudContainer old = container().value_or(CloudContainer());
    auto& metadataDate = record.LastBackgroundMetadataUpdateDate;
    auto& fullDate = record.LastBackgroundFullUpdateDate;
    // A date the caller leaves out is kept from the old record, so someone who sets one does not
    // wipe the other. All other fields are taken as given.
    if (!metadataDate) metadataDate = old.LastBackgroundMetadataUpdateDate;
    if (!fullDate) fullDate = old.LastBackgroundFullUpdateDate;
    putContainer(record);
    return record;
  });
}

std::optional<CloudItem> ContainerDatabase::item(const QString& id) {
  static const QByteArray sql = selectItems("WHERE Id=?");
  auto row = _database->Query(sql, id);
  return row.Next() ? std::optional(readItem(row)) : std::nullopt;
}

std::vector<CloudItem> ContainerDatabase::children(const CloudItem& folder) {
  // The rowid settles equal positions, so the order stays the same from one reading to the next.
  static const QByteArray sql = selectItems("WHERE ListedIn=? ORDER BY Position,rowid");
  std::vector<CloudItem> children;
  for (auto row = _database->Query(sql, folder.Id); row.Next();) {
    CloudItem& child = children.emplace_back(readItem(row));
    child.ContainerId = folder.ContainerId;
    child.Depth = folder.Depth + 1;
  }
  return children;
}

std::optional<CloudItem> ContainerDatabase::ItemWithChildren(const QString& id) {
  return guarded([&]() -> std::optional<CloudItem> {
    static const QByteArray sql = selectItems("WHERE Id=?");
    const CloudContainer owner = container().value_or(CloudContainer());
    std::optional<CloudItem> found;
    {
      auto row = _database->Query(sql, id.isEmpty() ? owner.RootItemId : id);
      if (!row.Next()) return std::nullopt;
      found = readItem(row);
      // Nothing is returned, not an empty list: the caller can thus tell a folder that was never
      // listed from one that is known to be empty.
      if (found->IsFolder() && !row.As<bool>(isListedColumn())) return std::nullopt;
    }
    found->ContainerId = owner.Id;
    if (found->IsFolder()) found->Children = children(*found);
    return found;
  });
}

std::vector<CloudItem> ContainerDatabase::Children(const CloudItem& folder) {
  // Unlike `ItemWithChildren`, this gives an empty list for a folder that was never listed.
  return guarded([&] {
    CloudItem parent = folder;
    parent.ContainerId = container().value_or(CloudContainer()).Id;
    return children(parent);
  });
}

std::vector<CloudItem> ContainerDatabase::AllItems() {
  return guarded([&] {
    static const QByteArray sql = selectItems("");
    std::vector<CloudItem> items;
    // These items carry only what is stored: no container id, no depth and no children.
    for (auto row = _database->Query(sql); row.Next();) items.push_back(readItem(row));
    return items;
  });
}

void ContainerDatabase::put(const CloudItem& item, const QString& listedIn, std::optional<qint64> position,
                            bool isListed) {
  static const QByteArray sql = putStatement();
  // The token has a column of its own and is taken out of the metadata. Without one a null string
  // is stored, because an empty text would count as a value in COALESCE and wipe the token that is
  // there.
  const QString token = item.Metadata.value(DeltaTokenKey).toString();
  QVariantMap metadata;
  if (!item.Metadata.isEmpty()) {
    metadata = item.Metadata;
    metadata.remove(DeltaTokenKey);
  }
  _database->Store(sql, item, metadata, token.isEmpty() ? QString() : token, listedIn, position, isListed);
}

void ContainerDatabase::removeDeep(const QString& id) {
  // If A lists B and B lists C, Below grows from A to A, B and C, and all three go. UNION drops
  // ids it has already found, so the search would end even in a circle.
  _database->Run(
      "WITH RECURSIVE Below(Id) AS (VALUES(?) UNION SELECT CloudItem.Id FROM CloudItem JOIN Below ON ListedIn=Below.Id)"
      " DELETE FROM CloudItem WHERE Id IN Below",
      id);
}

/// Whoever walked such a tree would never come to its end.
void ContainerDatabase::refuseCircles(const QSet<QString>& folders) {
  // Holds the folders whose way up is known to end, so that shared stretches are walked once. With
  // A in B and B in A the way is A, B and then A again, which throws and leaves the caller's
  // transaction undone.
  QSet<QString> sound;
  for (const QString& folder : folders) {
    QSet<QString> way;
    for (QString id = folder; !id.isEmpty() && !sound.contains(id);) {
      if (way.contains(id)) throw InvalidDataException("The cloud says that a folder lies in itself.");
      way.insert(id);
      auto row = _database->Query("SELECT ListedIn FROM CloudItem WHERE Id=?", id);
      // A row without a folder, or a folder that is not stored, ends the way.
      id = row.Next() ? row.As<QString>(0) : QString();
    }
    sound += way;
  }
}

CloudItem ContainerDatabase::Update(CloudItem item, const QSet<QString>& written) {
  return guarded([&] {
    return _database->Transaction([&] {
      // No folder and no position are given, so the item keeps its place in its parent's list.
      if (!written.contains(item.Id)) put(item, {}, {}, item.Children.has_value());
      if (item.Children) {
        // Starts as the old list and loses each child that is still named. With a, b, c before and
        // a, c, d now, b is left over.
        QSet<QString> gone;
        for (auto row = _database->Query("SELECT Id FROM CloudItem WHERE ListedIn=?", item.Id); row.Next();)
          gone.insert(row.As<QString>(0));
        QSet<QString> folders{item.Id};
        qint64 position = 0;
        for (const CloudItem& child : *item.Children) {
          gone.remove(child.Id);
          if (!written.contains(child.Id)) put(child, item.Id, position++, child.Children.has_value());
          if (child.IsFolder()) folders.insert(child.Id);
        }
        // Must follow the puts. If x lay in a folder that is gone and is now listed here, its row
        // has already moved and is not deleted with that folder. Ids in `written` stay, since an
        // older answer could not yet know them.
        for (const QString& id : gone - written) removeDeep(id);
        refuseCircles(folders);
      }
      // Read back because the row may have kept metadata or a token that the given item lacks. The
      // item itself stands in where the application has deleted the row since the question.
      CloudItem stored = this->item(item.Id).value_or(item);
      const std::optional<CloudContainer> owner = container();
      stored.ContainerId = owner ? owner->Id : item.ContainerId;
      stored.Depth = item.Depth;
      if (item.Children) stored.Children = children(stored);
      return stored;
    });
  });
}

void ContainerDatabase::Reset(const std::vector<CloudItem>& items) {
  const auto reset = [&] {
    _database->Transaction([&] {
      constexpr qint64 Gone = -1;
      // Marks the rows and does not delete them, so that unchanged items keep their metadata.
      // IsListed and the token are cleared here because `put` can only raise the one and keeps the
      // old value of the other.
      _database->Run("UPDATE CloudItem SET ListedIn=NULL,IsListed=0,DeltaToken=NULL,Position=?", Gone);
      QSet<QString> folders;
      for (const CloudItem& item : items) {
        put(item, {}, {}, item.Children.has_value());
        // Takes the mark off. With a and b stored and a and c given, a goes from -1 to 0, c is
        // new, and b keeps -1 and is deleted at the end.
        _database->Run("UPDATE CloudItem SET Position=0 WHERE Id=?", item.Id);
        if (item.IsFolder()) folders.insert(item.Id);
      }
      // A second round, because a folder may come before its children. A child that is named in a
      // list but is not among the items still has -1, or no row at all, and is passed over.
      for (const CloudItem& item : items) {
        qint64 position = 0;
        for (const CloudItem& child : item.Children.value_or(std::vector<CloudItem>()))
          _database->Run("UPDATE CloudItem SET ListedIn=?,Position=? WHERE Id=? AND Position>=0", item.Id, position++,
                         child.Id);
      }
      _database->Run("DELETE FROM CloudItem WHERE Position=?", Gone);
      refuseCircles(folders);
    });
  };
  guarded([&] {
    try {
      reset();
    } catch (const Exception&) {
      logger.Error("Can't reset database with items", std::current_exception());
      // Thrown on unchanged, so `guarded` still recognises a damaged file.
      throw;
    }
  });
}

void ContainerDatabase::apply(const std::vector<CloudItemDelta>& deltas, const QSet<QString>& written) {
  QSet<QString> folders;
  for (const auto& [item, isDeleted] : deltas) {
    if (written.contains(item.Id)) continue;
    if (isDeleted) {
      _database->Run("DELETE FROM CloudItem WHERE Id=?", item.Id);
      continue;
    }
    // No position is given: an item that stays in its folder keeps its place, one that is new
    // there goes to the end. The last argument marks a folder as listed, so it can be read even
    // while nothing lies in it.
    put(item, item.ParentId.isEmpty() ? QString() : item.ParentId, {}, true);
    if (item.IsFolder()) folders.insert(item.Id);
  }
  // Checked only after the last entry, since a feed may pass through a circle. If B lies in A, and
  // A moves into B before B moves to C, the result is sound.
  refuseCircles(folders);
}

void ContainerDatabase::Apply(const std::vector<CloudItemDelta>& deltas, const QSet<QString>& written) {
  guarded([&] { _database->Transaction([&] { apply(deltas, written); }); });
}

void ContainerDatabase::Resync(const QString& folderId, const std::vector<CloudItemDelta>& deltas,
                               const QSet<QString>& written) {
  guarded([&] {
    _database->Transaction([&] {
      QSet<QString> gone;
      // Collected before the feed is applied, which moves rows about. With a folder's id these are
      // all the items below it, without the folder; with an empty id they are all rows, the root's
      // too.
      for (auto row = _database->Query(
               "WITH RECURSIVE Below(Id) AS (SELECT Id FROM CloudItem WHERE ListedIn=?1"
               " OR COALESCE(?1,'')='' UNION SELECT CloudItem.Id FROM CloudItem JOIN Below ON ListedIn=Below.Id)"
               " SELECT Id FROM Below",
               folderId);
           row.Next();)
        gone.insert(row.As<QString>(0));
      apply(deltas, written);
      for (const auto& [item, isDeleted] : deltas) gone.remove(item.Id);
      // If a, b and c were there, the feed brings a and d, and c was written since, only b goes.
      // Deleting row by row is enough, as `gone` already holds every level.
      for (const QString& id : gone - written) _database->Run("DELETE FROM CloudItem WHERE Id=?", id);
    });
  });
}

void ContainerDatabase::AddChild(const CloudItem& parent, const CloudItem& child) {
  guarded([&] {
    _database->Transaction([&] {
      // Collects the children whose name differs at most in case. The child's own id is left out,
      // so adding an item that is already there does not delete it first.
      QStringList replaced;
      for (auto row = _database->Query("SELECT Id,Name FROM CloudItem WHERE ListedIn=?", parent.Id); row.Next();)
        if (row.As<QString>(1).compare(child.Name, Qt::CaseInsensitive) == 0 && row.As<QString>(0) != child.Id)
          replaced.append(row.As<QString>(0));
      for (const QString& id : replaced) removeDeep(id);
      put(child, parent.Id, {}, child.Children.has_value());
      // Only the child has changed its place, so its way up is the only one that can have become a
      // circle.
      refuseCircles({child.Id});
    });
  });
}

void ContainerDatabase::RemoveChild(const CloudItem& child) {
  guarded([&] { _database->Run("DELETE FROM CloudItem WHERE Id=?", child.Id); });
}

void ContainerDatabase::Remove(const QString& id) {
  // A single statement is done whole or not at all, so it needs no transaction of its own.
  guarded([&] { removeDeep(id); });
}

void ContainerDatabase::SetMetadata(const QString& id, const QVariantMap& metadata) {
  QVariantMap notes = metadata;
  // The token lives in its own column. A copy among the notes would turn up again in `readItem`
  // after the column had been cleared.
  notes.remove(DeltaTokenKey);
  guarded([&] { _database->Run("UPDATE CloudItem SET Metadata=? WHERE Id=?", notes, id); });
}

std::optional<StoredFile> ContainerDatabase::FindFile(const QString& name) {
  return guarded([&]() -> std::optional<StoredFile> {
    auto row = _database->Query("SELECT Name,LENGTH(Content),Modified FROM _files WHERE Name=?", name);
    if (!row.Next()) return std::nullopt;
    // The name is given as it is stored, which may differ in case from the one asked for. The size
    // comes from LENGTH, without the content being handed over.
    return StoredFile{row.As<QString>(0), row.As<qint64>(1), row.As<QDateTime>(2)};
  });
}

std::vector<StoredFile> ContainerDatabase::Files() {
  return guarded([&] {
    std::vector<StoredFile> files;
    for (auto row = _database->Query("SELECT Name,LENGTH(Content),Modified FROM _files ORDER BY Name"); row.Next();)
      files.push_back({row.As<QString>(0), row.As<qint64>(1), row.As<QDateTime>(2)});
    return files;
  });
}

QByteArray ContainerDatabase::ReadFile(const QString& name) {
  return guarded([&] {
    auto row = _database->Query("SELECT Content FROM _files WHERE Name=?", name);
    // A missing file is a failure here, while `FindFile` answers with nothing.
    if (!row.Next()) throw FileNotFoundException(name);
    return row.As<QByteArray>(0);
  });
}

StoredFile ContainerDatabase::WriteFile(const QString& name, const QByteArray& content) {
  // The time is taken once, outside the guarded work, so the record returned matches the row even
  // if the work runs twice.
  const StoredFile file{name, content.size(), QDateTime::currentDateTimeUtc()};
  guarded([&] {
    _database->Run(
        "INSERT INTO _files(Name,Content,Modified) VALUES(?,?,?)"
        " ON CONFLICT(Name) DO UPDATE SET Content=excluded.Content,Modified=excluded.Modified",
        name, content, file.Modified);
  });
  return file;
}

void ContainerDatabase::DeleteFile(const QString& name) {
  // A name that is not there deletes nothing and is no failure.
  guarded([&] { _database->Run("DELETE FROM _files WHERE Name=?", name); });
}

}  // namespace Ivra::Cloud::Core
