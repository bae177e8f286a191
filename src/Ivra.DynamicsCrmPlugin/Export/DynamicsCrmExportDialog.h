#pragma once
#include "Ivra.Framework/UI/Navigation/PageStack.h"
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"
#include "Ivra.Sdk/Export/IExportContext.h"

namespace Ivra::DynamicsCrmPlugin {

/// Sends the project's favourites into the CRM, without the share dialog. It cannot be left before that has ended.
class DynamicsCrmExportDialog : public Ivra::Framework::UI::DialogViewModelBase, public Sdk::IExportUIContext {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("ShowAsync makes it.")
  Q_PROPERTY(Ivra::Framework::UI::PageStack* pages READ Pages CONSTANT)
  /// The export has ended, and the user may go on.
  IVRA_READONLY_PROPERTY(bool, HasEnded, hasEnded, false)
  /// Why no page could be shown.
  IVRA_READONLY_PROPERTY(QString, ErrorMessage, errorMessage)

 public:
  static Task<> ShowAsync();

  PageStack* Pages() { return &_pages; }
  Q_INVOKABLE void Dismiss() override;

  // What the export asks of it.
  UIProgress GetDefaultProgressUI(const QString&, bool) override { return std::make_shared<UIProgressInfo>(); }
  void OnError(const QString& message, const std::exception_ptr& failure) override;
  Task<bool> RequestUserOptionsAsync(std::shared_ptr<ExportTargetContextInfo>) override { return TaskFromResult(true); }
  void Back() override {}
  void UserCancel() override {}
  bool CanNavigate() const override { return true; }
  bool Navigate(Framework::Page page, ExportNavigation how) override;

 private:
  Task<> runAsync();

  PageStack _pages;
  Subscription _watching;
};

}  // namespace Ivra::DynamicsCrmPlugin
