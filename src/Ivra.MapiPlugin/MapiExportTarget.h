#pragma once
#include "Ivra.Sdk/Export/IExportTarget.h"

namespace Ivra::MapiPlugin {

/// A mail in the desktop's program. It is offered where the universe's metadata have "mapi", or the settings
/// "mapi.config".
class MapiExportTarget final : public Sdk::IExportTargetPlugin {
 public:
  static constexpr auto Id = "Ivra.MapiPlugin.MapiExportTarget";

  QString TargetId() const override { return "MapiExportTarget"; }
  QString Icon() const override { return "mail_outline"; }
  QString Name() const override;
  QString Description() const override;
  QString ActionLogUI() const override { return "Share.Mapi"; }
  bool IsActive(const std::shared_ptr<Sdk::IProject>& project) const override;
  Task<> ShowExportUIAsync(std::shared_ptr<Sdk::IExportContext> context) override;
};

}  // namespace Ivra::MapiPlugin
