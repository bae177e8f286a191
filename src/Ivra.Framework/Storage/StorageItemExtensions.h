#pragma once
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"

namespace Ivra::Framework {

/// Both follow "..". The first fails where a look-up on the way fails; the second answers null then.
Task<std::shared_ptr<IIvraFile>> TryGetFileFromRelativePathAsync(std::shared_ptr<IIvraFolder> folder,
                                                                 QString relativePath);
Task<std::shared_ptr<IIvraFolder>> TryGetFolderFromRelativePathAsync(std::shared_ptr<IIvraFolder> folder,
                                                                     QString relativePath);

/// Whether a copy has failed because the file cannot be read, and not because of the place that it was to go to.
bool IsFaultOf(const IIvraFile& file, const std::exception_ptr& failure);

/// The item's path from the folder that holds `root`.
QString GetRelativePathTo(const IIvraStoreItem& root, const IIvraStoreItem& item);

/// A name of the form "Retail, Shoes, Summer": two groups and a name. The name is not trimmed.
struct GroupsAndName {
  QStringList Groups;
  QString Name;

  bool operator==(const GroupsAndName&) const = default;
};
GroupsAndName GetGroupsAndName(const IIvraStoreItem& item);
QString GetFriendlyNameWithoutGroups(const IIvraStoreItem& item, const std::optional<QString>& extension = {});

/// The lines of the form "key = value", in order, both sides trimmed.
std::vector<std::pair<QString, QString>> ParseKeyValueLines(const QString& text);
/// None for a null file.
Task<std::vector<std::pair<QString, QString>>> ReadAsKeyValuePairsAsync(std::shared_ptr<IIvraFile> file);

/// The content of many small files, in their order; nothing for one that cannot be read.
/// All that lie on a disk share one trip to the pool.
Task<std::vector<std::optional<QByteArray>>> ReadManyAsync(std::vector<std::shared_ptr<IIvraFile>> files);

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::GetFriendlyNameWithoutGroups, Framework::GetGroupsAndName, Framework::GetRelativePathTo,
    Framework::IsFaultOf, Framework::ReadAsKeyValuePairsAsync, Framework::ReadManyAsync,
    Framework::TryGetFileFromRelativePathAsync, Framework::TryGetFolderFromRelativePathAsync;
}
