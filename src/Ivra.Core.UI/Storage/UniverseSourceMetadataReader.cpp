#include "Ivra.Core.UI/Storage/UniverseSourceMetadataReader.h"

#include "Ivra.Core/Metadata/DataContainerExtensions.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"

namespace Ivra::Core::UI::UniverseSourceMetadataReader {
namespace {

using namespace DefaultMetadata;

constexpr Logger logger{"UniverseSourceMetadataReader"};

using Items = std::vector<std::shared_ptr<IIvraStoreItem>>;

std::shared_ptr<IIvraStoreItem> findIn(const Items& items, const ResourceIdentifier& identifier) {
  const auto type =
      identifier.ResourceType() == ResourceStoreType::File ? StorageItemTypes::File : StorageItemTypes::Folder;
  for (const auto& item : items)
    if (item->IsOfType(type) && item->Name().compare(identifier.MetadataExtension(), Qt::CaseInsensitive) == 0)
      return item;
  return nullptr;
}

void warnOf(const IIvraStoreItem& file, const std::exception_ptr& fault) {
  logger.Warn("error in side file " + file.Path().ToString(), fault);
}

}  // namespace

Task<std::shared_ptr<MetadataContainer>> ReadSourceMetadataAsync(std::shared_ptr<IIvraFolder> root) {
  const Items items = co_await root->GetItemsAsync();  // Once: in a cloud each question would be a request.
  const auto result = std::make_shared<MetadataContainer>();

  if (const auto text = findIn(items, MetadataText.ResourceIdentifiers.front())) {
    try {
      for (const auto& [key, value] : co_await ReadAsKeyValuePairsAsync(text->AsFile()))
        result->AddInitialValue(key.startsWith(u'*') ? key : QString("*." + key), value);
    } catch (const Exception&) {
      warnOf(*text, std::current_exception());
    }
  }
  if (const auto json = findIn(items, MetadataJson.ResourceIdentifiers.front())) {
    logger.Info("Read json metadata from file " + json->Path().ToString());
    try {
      JsonObject content = co_await ReadJsonObjectAsync(json->AsFile());
      for (const std::exception_ptr& fault : DropMalformedPatterns(content)) warnOf(*json, fault);
      MetadataContainer values;
      values.SetJsonObject(std::move(content));
      result->Merge(values, false);
    } catch (const Exception&) {
      warnOf(*json, std::current_exception());
    }
  }

  std::vector<const MetadataInfo*> kinds;
  for (const MetadataInfo& background : Backgrounds) kinds.push_back(&background);
  kinds.insert(kinds.end(), {&DefaultMetadata::UniverseSelector, &Standby, &StandbyFolder, &MetadataFolder});
  for (const MetadataInfo* kind : kinds) {
    for (const ResourceIdentifier& identifier : kind->ResourceIdentifiers) {
      const auto found = findIn(items, identifier);
      if (!found) continue;
      const auto add = [&](const auto& file) {
        AddFileResource(*result, Resource::CreateMetadataResource(file, identifier, kind, MetadataType::InsideFile));
      };
      if (const auto folder = found->AsFolder()) {
        for (const auto& file : co_await folder->GetFilesAsync())
          if (!file->Name().startsWith(MetadataPrefixChar)) add(file);
      } else {
        add(found);
      }
    }
  }

  const bool saysNothing = result->IsEmpty() && result->GetDirectValues().empty() && !result->HasFileResources();
  co_return saysNothing ? nullptr : result;
}

}  // namespace Ivra::Core::UI::UniverseSourceMetadataReader
