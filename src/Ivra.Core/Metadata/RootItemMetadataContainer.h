#pragma once
#include "Ivra.Core/Metadata/ItemMetadataContainer.h"

namespace Ivra::Core {

/// The metadata of a universe's root. A studio switch that is written or loaded here turns into its presets, which
/// never override a value that the universe defines itself.
class RootItemMetadataContainer : public ItemMetadataContainer {
 public:
  /// Switches among the initial values are kept as they are.
  explicit RootItemMetadataContainer(const IMetadataOwner& item, const MetadataContainer* initialValues = nullptr);

  /// Unlike other containers, it notifies.
  void AddInitialValues(const Entries& entries) override;
  void SetJsonObject(JsonObject content) override;
  using ItemMetadataContainer::SetJsonObject;

 private:
  void setValue(const QString& key, const Json& value) override;

  /// Gives a switch's presets; stores any other value.
  Entries transformOrSet(const QString& key, const Json& value);
  void applyPresets(const Entries& presets);
};

}  // namespace Ivra::Core
