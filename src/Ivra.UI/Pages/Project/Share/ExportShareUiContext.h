#pragma once
#include "Ivra.Sdk/Export/IExportContext.h"

namespace Ivra::UI {

class ShareDialogViewModel;
class ShareOptionsViewModel;

/// The share dialog, as one share knows it. Once that is cancelled, nothing that it does is seen.
class ExportShareUiContext final : public IExportUIContext {
 public:
  ExportShareUiContext(std::weak_ptr<ShareDialogViewModel> owner, std::shared_ptr<IExportTarget> target)
      : _owner(std::move(owner)), _target(std::move(target)) {}

  QString Title() const { return _target->Name(); }
  std::stop_token Token() const { return _stop.get_token(); }
  bool IsCancelled() const { return _stop.stop_requested(); }
  /// The target has reported an error, which the user has yet to read.
  bool HasFailed() const { return _hasFailed; }
  void Cancel();
  /// The user is about to leave the page that is shown.
  void OnGoingBack();

  UIProgress GetDefaultProgressUI(const QString& title, bool disableMainAction) override;
  void OnError(const QString& message, const std::exception_ptr& failure) override;
  Task<bool> RequestUserOptionsAsync(std::shared_ptr<ExportTargetContextInfo> info) override;
  void Back() override;
  void UserCancel() override { Cancel(); }
  bool CanNavigate() const override { return true; }
  bool Navigate(Framework::Page page, ExportNavigation how) override;

 private:
  /// Null once the share is cancelled.
  std::shared_ptr<ShareDialogViewModel> owner() const { return IsCancelled() ? nullptr : _owner.lock(); }

  const std::weak_ptr<ShareDialogViewModel> _owner;
  const std::shared_ptr<IExportTarget> _target;
  std::stop_source _stop;
  std::shared_ptr<ShareOptionsViewModel> _options;
  bool _hasFailed = false;
};

}  // namespace Ivra::UI
