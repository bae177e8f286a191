#pragma once
#include "Ivra.Sdk/Export/IExportTarget.h"

namespace Ivra::DynamicsCrmPlugin {

/// The meeting goes into Dynamics CRM: its contact, an opportunity, and what is exported as notes. Only universes with
/// one of the CRM's items offer it.
class DynamicsCrmExportTarget final : public Sdk::IExportTargetPlugin {
 public:
  static constexpr auto Id = "Ivra.DynamicsCrmPlugin.DynamicsCrmExportTarget";
  /// The name by which callers ask for it.
  static constexpr auto TargetName = "DynamicsCrmExportTarget";

  QString TargetId() const override { return TargetName; }
  QString Icon() const override;
  QString Name() const override;
  QString Description() const override;
  QString ActionLogUI() const override { return "Share.Dynamics365"; }
  bool IsActive(const std::shared_ptr<Sdk::IProject>& project) const override;
  Task<> ShowExportUIAsync(std::shared_ptr<Sdk::IExportContext> context) override;
};

}  // namespace Ivra::DynamicsCrmPlugin
