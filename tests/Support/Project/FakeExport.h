#pragma once
#include "Ivra.Sdk/Export/IExportContext.h"
#include "Support/Project/FakeExportHelper.h"

namespace Ivra::Testing {

/// One export, and the dialog in which it was started. It notes what is shown, and agrees to everything.
struct FakeExport final : IExportContext, Sdk::IExportUIContext {
  explicit FakeExport(ExportArgs args, std::shared_ptr<Sdk::IProject> project = {})
      : _info(std::make_shared<ExportTargetContextInfo>(
            ExportTargetContextInfo{std::move(args), std::move(project), nullptr})) {}

  QStringList Errors;
  std::exception_ptr LastFailure;
  std::vector<Framework::Page> Pages;
  bool HasDialog = true;
  /// What `ExportToDataPackage` gives.
  std::optional<DataPackage> Package;
  const std::shared_ptr<FakeExportHelper> Helper = std::make_shared<FakeExportHelper>();

  IExportUIContext& UiContext() const override { return const_cast<FakeExport&>(*this); }
  const std::shared_ptr<ExportTargetContextInfo>& Info() const override { return _info; }
  std::shared_ptr<IExportHelper> ExportHelper() const override { return Helper; }
  std::optional<DataPackage> ExportToDataPackage(const QString&) const override { return Package; }
  std::stop_token CancellationToken() const override { return _stop.get_token(); }

  UIProgress GetDefaultProgressUI(const QString&, bool) override { return std::make_shared<UIProgressInfo>(); }
  void OnError(const QString& message, const std::exception_ptr& failure) override {
    Errors << message;
    LastFailure = failure;
  }
  Task<bool> RequestUserOptionsAsync(std::shared_ptr<ExportTargetContextInfo>) override { return TaskFromResult(true); }
  void Back() override {}
  void UserCancel() override { _stop.request_stop(); }
  bool CanNavigate() const override { return HasDialog; }
  bool Navigate(Framework::Page page, ExportNavigation) override {
    Pages.push_back(std::move(page));
    return HasDialog;
  }

 private:
  const std::shared_ptr<ExportTargetContextInfo> _info;
  std::stop_source _stop;
};

}  // namespace Ivra::Testing
