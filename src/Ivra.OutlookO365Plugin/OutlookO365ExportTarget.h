#pragma once
#include "Ivra.Sdk/Export/IExportTarget.h"

namespace Ivra::OutlookO365Plugin {

/// A draft in the user's mailbox, which is then edited and sent on a page of Outlook's. "outlook.disabled" turns it
/// off, in the settings or in a universe's metadata.
class OutlookO365ExportTarget final : public Sdk::IExportTargetPlugin {
 public:
  static constexpr auto Id = "Ivra.OutlookO365Plugin.OutlookO365ExportTarget";

  QString TargetId() const override { return "OutlookO365ExportTarget"; }
  QString Icon() const override;
  QString Name() const override;
  QString Description() const override;
  QString ActionLogUI() const override { return "Share.Outlook"; }
  bool IsActive(const std::shared_ptr<Sdk::IProject>& project) const override;
  Task<> ShowExportUIAsync(std::shared_ptr<Sdk::IExportContext> context) override;
};

}  // namespace Ivra::OutlookO365Plugin
