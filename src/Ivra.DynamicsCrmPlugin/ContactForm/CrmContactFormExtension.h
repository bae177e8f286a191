#pragma once
#include "Ivra.DynamicsCrmPlugin/Service/CrmAddresses.h"
#include "Ivra.Sdk/Items/IItemExtension.h"

namespace Ivra::DynamicsCrmPlugin {

class CrmContactFormExtension final : public Sdk::IItemExtension {
 public:
  /// Of the export too.
  static const QString Icon;

  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;

  /// The CRM that the form names, or else the settings. Either address may be empty.
  CrmAddresses Addresses() const;
  /// Null for none.
  const std::shared_ptr<Core::ImageInfo>& Background() const { return _background; }

 private:
  std::shared_ptr<Core::ImageInfo> _background;
};

}  // namespace Ivra::DynamicsCrmPlugin
