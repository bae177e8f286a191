#pragma once

#include <QStringList>
#include <optional>
#include <vector>

#include "Ivra.Core/Items/ItemRelativeOrigin.h"
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Json/Json.h"
#include "Ivra.Sdk/Items/ItemProgressInfo.h"

// "state.json": all that a project holds besides files. Plain values, which may go to the pool.
namespace Ivra::Core::UI {

class Project;
struct ItemInstanceData;

/// How to find an item again.
struct ItemReferenceData {
  /// This and the metadata serve plug-in items, which have no file to be made from.
  QString ParentRelativePath;
  QString RelativePath;
  QString TypeId;
  ItemRelativeOriginType RelativeOrigin = ItemRelativeOriginType::None;
  /// As its users know it, for the day when it is missing. Earlier versions stored none.
  QString Name;
  JsonObject Metadata;
  /// These two are for readers of a shared package.
  QString PublicWebUrl;
  QString WebUrl;

  static void Fields(auto& field, auto& self) {
    field("ParentRelativePath", self.ParentRelativePath);
    field("RelativePath", self.RelativePath);
    field("TypeId", self.TypeId);
    field("RelativeOrigin", self.RelativeOrigin);
    field("Name", self.Name);
    field("Metadata", self.Metadata);
    field("PublicWebUrl", self.PublicWebUrl);
    field("WebUrl", self.WebUrl);
  }
};

struct ItemInstancePageData {
  QString Id;
  JsonObject Data;
  /// Base64 of the ink format.
  QString Annotations;
  /// The same for strokes that became text.
  QString ConvertedInk;
  /// Something was written since.
  bool HasNewInk = false;
  std::vector<ItemInstanceData> Instances;

  static void Fields(auto& field, auto& self) {
    field("Id", self.Id);
    field("Data", self.Data);
    field("Annotations", self.Annotations);
    field("ConvertedInk", self.ConvertedInk);
    field("HasNewInk", self.HasNewInk);
    field("Instances", self.Instances);
  }
};

struct ItemInstanceData {
  /// JSON is read only to a certain depth. What is attached deeper than this is stored as lying on the board.
  static constexpr int MaxDepth = 48;

  QString Id;
  bool IsRootWorkspaceInstance = false;
  bool IsFavorite = false;
  ItemReferenceData Item;
  JsonObject Data;
  /// Empty for the item's default page.
  QString CurrentPageId;
  /// See `AcceptMissing`.
  bool IsKnownMissing = false;
  std::vector<ItemInstancePageData> Pages;

  static void Fields(auto& field, auto& self) {
    field("Id", self.Id);
    field("IsRootWorkspaceInstance", self.IsRootWorkspaceInstance);
    field("IsFavorite", self.IsFavorite);
    field("Item", self.Item);
    field("Data", self.Data);
    field("CurrentPageId", self.CurrentPageId);
    field("IsKnownMissing", self.IsKnownMissing);
    field("Pages", self.Pages);
  }
};

struct ProjectStateData {
  /// Of all its JSON, unpacked. No more is read.
  static constexpr qint64 MaxSize = 256 << 20;

  JsonObject Data;
  /// The root instances, favourites last. One with neither flag is in the history.
  std::optional<std::vector<ItemInstanceData>> Instances;
  /// The imported items, in their order.
  std::vector<ItemReferenceData> References;
  /// The order of the favourites.
  std::optional<QStringList> Favorites;

  static void Fields(auto& field, auto& self) {
    field("Data", self.Data);
    field("Instances", self.Instances);
    field("References", self.References);
    field("Favorites", self.Favorites);
  }

  /// A snapshot, with the history. It changes nothing, and takes the ink as it was last serialised.
  static ProjectStateData Of(const Project& project);
  /// What a package holds.
  ProjectStateData WithoutHistory() &&;

  /// Throws a `JsonException`.
  static ProjectStateData Parse(QByteArrayView text);
  QByteArray Print() const;
};

struct MissingItems {
  /// As their users know them.
  QStringList Names;
  /// Somebody has drawn on one of them.
  bool HaveInk = false;
};
/// What the project misses. Without `alsoKnown`, only what nobody has accepted yet.
MissingItems MissingItemsOf(const Project& project, bool alsoKnown);
/// Its user saves it without what is missing now, and so knows of that. A backup that nobody has asked for says
/// nothing.
void AcceptMissing(Project& project);

/// Fills a project that is initialised and has no instances yet. Only a recovered one gets its history back.
/// An instance whose item is gone becomes part of the project's `Missing`. What lay on its open page lies on the board
/// where it was, and goes back to it once the item is there again, unless somebody has moved it.
Task<> ToProjectAsync(ProjectStateData state, std::shared_ptr<Project> project, ItemProgressInfo progress = {});

}  // namespace Ivra::Core::UI
