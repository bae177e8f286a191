#pragma once
#include <QSet>

#include "Ivra.CloudPlugins.Core/Store/CloudItem.h"
#include "Ivra.CloudPlugins.Core/Store/Internal/SqliteDatabase.h"

namespace Ivra::Cloud::Core {

/// What is kept of a small file in the database.
struct StoredFile {
  QString Name;
  qint64 Size = 0;
  QDateTime Modified;
};

/// The tables of one container. Plain functions that wait for the disk, one at a time, on any thread. Each writes all
/// that it is asked to, or nothing. A file that is damaged or was made by somebody else is begun anew.
class ContainerDatabase {
 public:
  explicit ContainerDatabase(FilePath file);

  std::optional<CloudContainer> Container();
  /// Keeps the dates of the old record that the new one lacks.
  CloudContainer SetContainer(CloudContainer record);

  /// Without an id, the root. A folder that was never listed counts as absent.
  std::optional<CloudItem> ItemWithChildren(const QString& id);
  std::vector<CloudItem> Children(const CloudItem& folder);
  std::vector<CloudItem> AllItems();

  // What comes from the service leaves alone the items of `written`, which were changed since it was asked.

  /// Children that are no longer among the item's go with all below them.
  CloudItem Update(CloudItem item, const QSet<QString>& written);
  void Reset(const std::vector<CloudItem>& items);
  void Apply(const std::vector<CloudItemDelta>& deltas, const QSet<QString>& written);
  /// Of what lies in the folder, or in the container without an id, only the items of `deltas` stay.
  void Resync(const QString& folderId, const std::vector<CloudItemDelta>& deltas, const QSet<QString>& written);

  /// Takes the place of a child of the same name.
  void AddChild(const CloudItem& parent, const CloudItem& child);
  void RemoveChild(const CloudItem& child);
  void Remove(const QString& id);
  void SetMetadata(const QString& id, const QVariantMap& metadata);

  // Small files, found in any letter case.

  std::optional<StoredFile> FindFile(const QString& name);
  std::vector<StoredFile> Files();
  QByteArray ReadFile(const QString& name);
  StoredFile WriteFile(const QString& name, const QByteArray& content);
  void DeleteFile(const QString& name);

 private:
  template <class Work>
  auto guarded(Work work);
  void open();
  void recreate();

  std::optional<CloudContainer> container();
  void putContainer(const CloudContainer& container);
  std::optional<CloudItem> item(const QString& id);
  std::vector<CloudItem> children(const CloudItem& folder);
  /// Without a position it goes behind the folder's other children, unless it is one of them already.
  void put(const CloudItem& item, const QString& listedIn, std::optional<qint64> position, bool isListed);
  void apply(const std::vector<CloudItemDelta>& deltas, const QSet<QString>& written);
  void removeDeep(const QString& id);
  void refuseCircles(const QSet<QString>& folders);

  FilePath _file;
  std::unique_ptr<SqliteDatabase> _database;
};

}  // namespace Ivra::Cloud::Core
