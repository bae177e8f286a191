#pragma once
#include "Ivra.Sdk/Export/IExportContext.h"

namespace Ivra::UI::Export {

/// For an export that has no dialog of its own: it asks nothing, and shows its progress in the loading indicator.
class ExportUIContext final : public IExportUIContext {
 public:
  explicit ExportUIContext(std::stop_source stop) : _stop(std::move(stop)) {}

  UIProgress GetDefaultProgressUI(const QString& title, bool disableMainAction) override;
  void OnError(const QString& message, const std::exception_ptr& failure) override;
  Task<bool> RequestUserOptionsAsync(std::shared_ptr<ExportTargetContextInfo>) override { return TaskFromResult(true); }
  void Back() override { BackRequested.Raise(); }
  void UserCancel() override { _stop.request_stop(); }
  bool CanNavigate() const override { return false; }
  bool Navigate(Framework::Page page, ExportNavigation how) override;

 private:
  std::stop_source _stop;
};

}  // namespace Ivra::UI::Export
