#pragma once
#include "Ivra.Sdk/Export/IExportContext.h"

namespace Ivra::WebVisualizerPlugin {

/// Lends a share's place in the dialog to the target that mails its link. If the user cancels the mail, the share
/// itself goes on.
class WebVisualizerExportContext final : public IExportUIContext {
 public:
  explicit WebVisualizerExportContext(std::shared_ptr<IExportContext> share) : _share(std::move(share)) {}

  std::stop_token Token() const { return _stop.get_token(); }
  /// What the user is to be told; empty while all is well.
  const QString& Error() const { return _error; }
  bool IsCancelled() const { return _stop.stop_requested(); }

  UIProgress GetDefaultProgressUI(const QString& title, bool disableMainAction) override {
    return ui().GetDefaultProgressUI(title, disableMainAction);
  }
  /// Kept to itself: the dialog's page for errors would end the share, and with it the link.
  void OnError(const QString& message, const std::exception_ptr&) override { _error = message; }
  Task<bool> RequestUserOptionsAsync(std::shared_ptr<ExportTargetContextInfo> info) override {
    return ui().RequestUserOptionsAsync(std::move(info));
  }
  void Back() override { ui().Back(); }
  void UserCancel() override { _stop.request_stop(); }
  bool CanNavigate() const override { return ui().CanNavigate(); }
  bool Navigate(Framework::Page page, ExportNavigation how) override { return ui().Navigate(std::move(page), how); }

 private:
  IExportUIContext& ui() const { return _share->UiContext(); }

  const std::shared_ptr<IExportContext> _share;
  std::stop_source _stop;
  QString _error;
  const Subscription _goingBack = ui().BackRequested.Subscribe([this] { BackRequested.Raise(); });
};

}  // namespace Ivra::WebVisualizerPlugin
