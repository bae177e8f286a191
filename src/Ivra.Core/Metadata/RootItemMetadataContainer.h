#pragma once
#include "Ivra.Core/Metadata/ItemMetadataContainer.h"

namespace Ivra::Core {

/// The metadata of a universe's root. A studio switch that is written or loaded here turns into its presets, which
/// never override a value that the universe defines itself.
class RootItemMetadataContainer : public ItemMetadataContainer {
 public:
  /// Studio switches among the initial values are kept as they are.
  explicit RootItemMetadataContainer(const IMetadataOwner& item, const MetadataContainer* initialValues = nullptr);

  /// Unlike in other containers, this raises `ValueChanged`.
  void AddInitialValues(const Entries& entries) override;
  void SetJsonObject(JsonObject content) override;
  using ItemMetadataContainer::SetJsonObject;

 private:
  void setValue(const QString& key, const Json& value) override;

  /// Gives the presets for which a switch stands. Any other value is stored, and gives none.
  Entries transformOrSet(const QString& key, const Json& value);
  void applyPresets(const Entries& presets);
};

}  // namespace Ivra::Core
