#pragma once
#include "Ivra.Sdk/Export/IExportTarget.h"

namespace Ivra::WebVisualizerPlugin {

class WebVisualizerExportTarget final : public Sdk::IExportTargetPlugin {
 public:
  static constexpr auto Id = "Ivra.WebVisualizerPlugin.WebVisualizerExportTarget";

  QString TargetId() const override { return "WebVisualizerExportTarget"; }
  QString Icon() const override;
  QString Name() const override;
  QString Description() const override;
  QString ActionLogUI() const override { return "Share.Web"; }
  bool IsActive(const std::shared_ptr<Sdk::IProject>&) const override { return true; }
  Task<> ShowExportUIAsync(std::shared_ptr<Sdk::IExportContext> context) override;
};

}  // namespace Ivra::WebVisualizerPlugin
