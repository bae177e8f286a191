#pragma once
#include "Ivra.DynamicsCrmPlugin/Config/CrmConfigs.h"
#include "Ivra.DynamicsCrmSdk/Records/Entity.h"
#include "Ivra.Sdk/Items/IItemExtension.h"

namespace Ivra::Core {
class MetadataContainer;
}

namespace Ivra::DynamicsCrmPlugin {

/// Copies a record into a project's data, and takes it out again.
class CrmSearchExtension final : public Sdk::IItemExtension {
 public:
  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;
  Task<std::shared_ptr<Core::ImageInfo>> GetPreviewAsync() override;

  // Once the item is prepared.
  const CrmSearchConfig& SearchConfig() const { return _searchConfig; }
  /// Null for none.
  const std::shared_ptr<Framework::IIvraFile>& Background() const { return _background; }

  /// What an earlier record has brought, and this one lacks, goes.
  void ImportData(const DynamicsCrmSdk::Entity& entity, Core::MetadataContainer& data);
  /// The record, as far as the project has it.
  DynamicsCrmSdk::Entity Restore(const Core::MetadataContainer& data) const;
  /// Removes what the last import has brought. After a new start nobody knows what that was: then all goes that any
  /// import could have brought.
  void ClearImportedData(Core::MetadataContainer& data);

 private:
  CrmSearchConfig _searchConfig;
  CrmImportConfig _importConfig;
  std::shared_ptr<Framework::IIvraFile> _background;
  std::optional<QStringList> _importedKeys;
};

}  // namespace Ivra::DynamicsCrmPlugin
