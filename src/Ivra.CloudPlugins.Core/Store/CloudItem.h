#pragma once
#include <QDateTime>
#include <QVariantMap>
#include <optional>
#include <vector>

namespace Ivra::Cloud::Core {

enum class CloudStoreItemType { File, Folder };

/// Under which a container's root folder keeps the place where its change feed goes on.
inline constexpr auto DeltaTokenKey = "DeltaToken";

/// A file or folder in a cloud, as it was last listed.
struct CloudItem {
  QString Id;
  QString Name;
  /// Texts, byte arrays and other plain values, which stay apart.
  QVariantMap Metadata;
  QDateTime LastModifiedDateTime;
  QDateTime CreatedDateTime;
  QString WebUrl;
  qint64 Size = 0;
  int ImageWidth = 0;  ///< 0 for what is neither a picture nor a film, as the height.
  int ImageHeight = 0;
  CloudStoreItemType Type = CloudStoreItemType::File;
  bool IsCreatedByMsTeams = false;
  QString ContentTag;
  QString Title;
  QString ServerRelativeUrl;
  QString ParentId;                ///< Empty for the root.
  QString FileCacheId;             ///< Names the local copy of the content in place of `Id`.
  std::optional<qint64> Duration;  ///< In milliseconds.

  // Not stored with the item:

  int Depth = 0;  ///< Below the folder from which the reading began.
  QString ContainerId;
  std::optional<std::vector<CloudItem>> Children;  ///< Of a folder that was listed.
  std::optional<bool> HasCacheFile;                ///< Where somebody has looked already.

  bool IsFolder() const { return Type == CloudStoreItemType::Folder; }

  /// States the stored fields, each with its column.
  static void Fields(auto& field, auto& self) {
    field("Id", self.Id);
    field("Name", self.Name);
    field("LastModifiedDateTime", self.LastModifiedDateTime);
    field("CreatedDateTime", self.CreatedDateTime);
    field("WebUrl", self.WebUrl);
    field("Size", self.Size);
    field("ImageWidth", self.ImageWidth);
    field("ImageHeight", self.ImageHeight);
    field("Type", self.Type);
    field("IsCreatedByMsTeams", self.IsCreatedByMsTeams);
    field("ContentTag", self.ContentTag);
    field("Title", self.Title);
    field("ServerRelativeUrl", self.ServerRelativeUrl);
    field("ParentId", self.ParentId);
    field("FileCacheId", self.FileCacheId);
    field("Duration", self.Duration);
  }
};

/// A drive or a document library.
struct CloudContainer {
  QString Id;
  QString Name;
  QVariantMap Metadata;
  QString RootItemId;
  std::optional<QDateTime> LastBackgroundMetadataUpdateDate;
  std::optional<QDateTime> LastBackgroundFullUpdateDate;

  static void Fields(auto& field, auto& self) {
    field("Id", self.Id);
    field("Name", self.Name);
    field("Metadata", self.Metadata);
    field("RootItemId", self.RootItemId);
    field("LastBackgroundMetadataUpdateDate", self.LastBackgroundMetadataUpdateDate);
    field("LastBackgroundFullUpdateDate", self.LastBackgroundFullUpdateDate);
  }
};

/// One entry of a change feed. Of a deleted item only the id need be known.
struct CloudItemDelta {
  CloudItem Item;
  bool IsDeleted = false;
};

}  // namespace Ivra::Cloud::Core

namespace Ivra {
using Cloud::Core::CloudContainer, Cloud::Core::CloudItem, Cloud::Core::CloudItemDelta, Cloud::Core::CloudStoreItemType;
}
