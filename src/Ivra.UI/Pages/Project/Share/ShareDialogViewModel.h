#pragma once
#include "Ivra.Framework/UI/Navigation/PageStack.h"
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"
#include "Ivra.Sdk/Export/IExportContext.h"
#include "Ivra.UI/Pages/Project/Share/ShareSelectionViewModel.h"

namespace Ivra::UI {

class ExportShareUiContext;

/// Begins on the page on which the user chooses what goes where; the target then shows its own pages.
/// One share is current. Any other is cancelled, and may neither show a page nor close the dialog.
class ShareDialogViewModel final : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("ShareDialog.h shows it.")
  Q_PROPERTY(Ivra::Framework::UI::PageStack* pages READ Pages CONSTANT)
  /// The target's name while a share runs, else the project's.
  IVRA_READONLY_PROPERTY(QString, ContextLabel, contextLabel)
  /// The user may go back and close.
  IVRA_READONLY_PROPERTY(bool, EnableMainAction, enableMainAction, true)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Project/Share/ShareDialogView.qml";

  ShareDialogViewModel(const std::shared_ptr<IProject>& project, ShareMode mode, ItemInstances instances);

  PageStack* Pages() { return &_pages; }

  /// With what is selected. It takes over from a share that runs.
  Task<> ShareWithTargetAsync(std::shared_ptr<IExportTarget> target);
  /// Takes the instance out of the selection. Tells whether any other is left in it.
  bool LeaveOut(const std::shared_ptr<IItemInstance>& instance);
  void Navigate(Page page, ExportNavigation how);
  Q_INVOKABLE void GoBack();
  void Dismiss() override;
  void Cleanup() override;

 private:
  void setCurrentContext(std::shared_ptr<ExportShareUiContext> context);
  void showSelection();

  const QString _projectLabel;
  const std::shared_ptr<ShareSelectionViewModel> _selection;
  PageStack _pages{this};
  std::shared_ptr<ExportShareUiContext> _context;
  bool _dropsShownPage = false;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
