#pragma once
#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::Core {

class ItemMetadataContainer;

/// What an item's metadata asks of the item.
class IMetadataOwner {
 public:
  /// The item's place in its universe, against which path patterns are matched: "chapter 1/intro.pdf".
  virtual const QString& Id() const = 0;
  virtual QString Name() const = 0;
  /// The metadata of the item's parent. Null at the root, and once the parent is gone.
  virtual const ItemMetadataContainer* ParentMetadata() const = 0;

 protected:
  ~IMetadataOwner() = default;
};

/// An item's settings. The nearest value wins: its own; then, level by level from the item up to the root, what a
/// pattern assigns to it and what was written with "*.". An ancestor's own values are never inherited.
/// Nothing is cached: a write on a folder is seen by the next read below it, but raises no event there.
///
/// A side file that the item lacks is looked for under the item's name in its ancestors' "_meta" folders.
class ItemMetadataContainer : public MetadataContainer {
 public:
  /// The item owns its metadata.
  explicit ItemMetadataContainer(const IMetadataOwner& item) : _item(item) {}

  const ItemMetadataContainer* Parent() const;
  /// Has this item inherit from `parent`, for as long as that lives, in place of the item's real parent.
  void SetParent(std::weak_ptr<const ItemMetadataContainer> parent) { _explicitParent = std::move(parent); }

  bool HasValue(const JsonKey& key) const override { return TryGetValue<Json>(key).has_value(); }

 private:
  bool walkInherited(QStringView key, Visitor& visitor) const override;
  std::shared_ptr<Resource> inheritedFileResource(const QString& metadataName) const override;

  const IMetadataOwner& _item;
  std::weak_ptr<const ItemMetadataContainer> _explicitParent;
};

}  // namespace Ivra::Core
