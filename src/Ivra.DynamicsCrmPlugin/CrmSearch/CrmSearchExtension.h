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

  // Once the item is prepared.
  const CrmSearchConfig& SearchConfig() const { return _searchConfig; }
  /// Null for none.
  const std::shared_ptr<Framework::IIvraFile>& Background() const { return _background; }

  /// Writes the customer's details into the project's data. Those of the customer before go first, typed over or not:
  /// two people's details must never mix. The same customer again only fills what is empty.
  void ImportData(const DynamicsCrmSdk::Entity& entity, Core::MetadataContainer& data) const;
  /// The record, as far as the project has it.
  DynamicsCrmSdk::Entity Restore(const Core::MetadataContainer& data) const;
  /// Removes what the import of that customer's record has written, and leaves what somebody has typed since.
  static void ClearImportedData(const QString& leadId, Core::MetadataContainer& data);

 private:
  CrmSearchConfig _searchConfig;
  CrmImportConfig _importConfig;
  std::shared_ptr<Framework::IIvraFile> _background;
};

}  // namespace Ivra::DynamicsCrmPlugin
