#pragma once
#include <QDateTime>

#include "Ivra.Framework/Core/Json/JsonConvert.h"

// What the service answers: of its drives, sites and items the members that we use.
namespace Ivra::Cloud::Core::MS {

/// A date that nobody can read counts as absent.
struct LenientDate {
  static std::optional<QDateTime> Read(const Json& json) { return TryFromJson<QDateTime>(json); }
  static Json Write(const QDateTime& date) { return ToJson(date); }
};

struct DriveItem {
  /// Of pictures and films.
  struct MediaFacet {
    std::optional<int> Width;
    std::optional<int> Height;
    std::optional<qint64> Duration;  ///< In milliseconds.

    static void Fields(auto& field, auto& self) {
      field("width", self.Width);
      field("height", self.Height);
      field("duration", self.Duration);
    }
  };
  struct FolderFacet {
    std::optional<int> ChildCount;
    static void Fields(auto& field, auto& self) { field("childCount", self.ChildCount); }
  };
  struct Identity {
    QString Id;
    QString DisplayName;

    static void Fields(auto& field, auto& self) {
      field("id", self.Id);
      field("displayName", self.DisplayName);
    }
  };
  struct Identities {
    Identity Application;
    static void Fields(auto& field, auto& self) { field("application", self.Application); }
  };
  struct Reference {
    QString DriveId;
    QString Id;

    static void Fields(auto& field, auto& self) {
      field("driveId", self.DriveId);
      field("id", self.Id);
    }
  };
  struct ListIds {
    QString ListItemUniqueId;
    static void Fields(auto& field, auto& self) { field("listItemUniqueId", self.ListItemUniqueId); }
  };

  QString Id;
  QString Name;
  QDateTime CreatedDateTime;
  QDateTime LastModifiedDateTime;
  QString WebUrl;
  QString ETag;  ///< Another one after each change.
  std::optional<qint64> Size;
  Reference ParentReference;
  std::optional<JsonObject> File;     ///< Only files have it.
  std::optional<FolderFacet> Folder;  ///< Only folders have it, and not all.
  std::optional<JsonObject> Deleted;  ///< In a change feed.
  std::optional<MediaFacet> Image;
  std::optional<MediaFacet> Video;
  std::optional<MediaFacet> Audio;
  Identities CreatedBy;
  ListIds SharepointIds;
  std::optional<std::vector<DriveItem>> Children;  ///< Where they were asked for: all of them.
  QString ChildrenNextLink;

  static void Fields(auto& field, auto& self) {
    field("id", self.Id);
    field("name", self.Name);
    field("createdDateTime", self.CreatedDateTime, LenientDate{});
    field("lastModifiedDateTime", self.LastModifiedDateTime, LenientDate{});
    field("webUrl", self.WebUrl);
    field("eTag", self.ETag);
    field("size", self.Size);
    field("parentReference", self.ParentReference);
    field("file", self.File);
    field("folder", self.Folder);
    field("deleted", self.Deleted);
    field("image", self.Image);
    field("video", self.Video);
    field("audio", self.Audio);
    field("createdBy", self.CreatedBy);
    field("sharepointIds", self.SharepointIds);
    field("children", self.Children);
    field("children@odata.nextLink", self.ChildrenNextLink);
  }
};

/// A page of a list, or of a change feed.
template <class T>
struct GraphPage {
  std::vector<T> Value;
  QString NextLink;   ///< Empty on the last page.
  QString DeltaLink;  ///< On the last page of a change feed: where the next feed begins.

  static void Fields(auto& field, auto& self) {
    field("value", self.Value);
    field("@odata.nextLink", self.NextLink);
    field("@odata.deltaLink", self.DeltaLink);
  }
};

/// A feed's changes from all pages, in the service's order. Of an item that comes twice, the last counts.
using DriveItemDeltaPage = GraphPage<DriveItem>;

struct Drive {
  QString Id;
  QString Name;
  QString DriveType;
  QString WebUrl;
  QDateTime CreatedDateTime;
  std::optional<DriveItem> Root;

  static void Fields(auto& field, auto& self) {
    field("id", self.Id);
    field("name", self.Name);
    field("driveType", self.DriveType);
    field("webUrl", self.WebUrl);
    field("createdDateTime", self.CreatedDateTime, LenientDate{});
    field("root", self.Root);
  }
};

struct Site {
  QString Id;
  QString Name;
  QString DisplayName;
  QString WebUrl;

  static void Fields(auto& field, auto& self) {
    field("id", self.Id);
    field("name", self.Name);
    field("displayName", self.DisplayName);
    field("webUrl", self.WebUrl);
  }
};

struct Organization {
  QString Id;
  QString DisplayName;

  static void Fields(auto& field, auto& self) {
    field("id", self.Id);
    field("displayName", self.DisplayName);
  }
};

struct UploadSession {
  QString UploadUrl;  ///< Needs no sign-in: not to be logged.
  /// Where the file will be. Tells whether it has arrived when the last answer is lost.
  QString ItemPath;
  QString ReplacedETag;  ///< Of the file that was there before.

  static void Fields(auto& field, auto& self) { field("uploadUrl", self.UploadUrl); }
};

struct AsyncOperationStatus {
  QString Status;
  QString ResourceId;  ///< Of the new item, once it is "completed".
  double PercentageComplete = 0;
  Json Message;

  static void Fields(auto& field, auto& self) {
    field("status", self.Status);
    field("resourceId", self.ResourceId);
    field("percentageComplete", self.PercentageComplete);
    field("message", self.Message);
  }
};

}  // namespace Ivra::Cloud::Core::MS
