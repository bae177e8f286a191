#include "Ivra.Core/Metadata/RootItemMetadataContainer.h"

#include "Ivra.Core/Metadata/Internal/StudioMetadataTransformer.h"

namespace Ivra::Core {

RootItemMetadataContainer::RootItemMetadataContainer(const IMetadataOwner& item, const MetadataContainer* initialValues)
    : ItemMetadataContainer(item) {
  if (initialValues) Merge(*initialValues, /*override=*/false);
}

void RootItemMetadataContainer::AddInitialValues(const Entries& entries) {
  Entries presets;
  for (const auto& [key, value] : entries) std::ranges::move(transformOrSet(key, value), std::back_inserter(presets));

  // A switch is not stored, so it cannot shield itself from another switch's preset as other values do.
  for (auto& [presetKey, presetValue] : presets)
    for (const auto& [key, value] : entries)
      if (isSameName(key, presetKey)) presetValue = value;
  applyPresets(presets);
}

void RootItemMetadataContainer::SetJsonObject(JsonObject content) {
  ItemMetadataContainer::SetJsonObject(std::move(content));
  for (const auto& [key, text] : GetDirectValues())
    if (key.startsWith(StudioMetadataTransformer::Key)) applyPresets(StudioMetadataTransformer::Transform(key, text));
}

void RootItemMetadataContainer::setValue(const QString& key, const Json& value) {
  applyPresets(transformOrSet(key, value));
}

MetadataContainer::Entries RootItemMetadataContainer::transformOrSet(const QString& key, const Json& value) {
  Entries presets = StudioMetadataTransformer::Transform(key, value);
  if (presets.empty()) ItemMetadataContainer::setValue(key, value);
  return presets;
}

void RootItemMetadataContainer::applyPresets(const Entries& presets) {
  for (const auto& [key, value] : presets)
    if (!HasValue(key.startsWith("*.") ? key.sliced(2) : key)) ItemMetadataContainer::setValue(key, value);
}

}  // namespace Ivra::Core
