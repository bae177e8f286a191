#pragma once
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Sdk/Export/IExportTarget.h"
#include "Ivra.WebVisualizerPlugin/Mail/MailFormViewModel.h"
#include "Ivra.WebVisualizerPlugin/Package/WebExportPackager.h"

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

 private:
  Framework::AsyncInitializer _leftoversRemoved{WebExportPackager::RemoveLeftoversAsync};
  const std::shared_ptr<UnsentMail> _unsentMail = std::make_shared<UnsentMail>();
};

}  // namespace Ivra::WebVisualizerPlugin
