#include "Ivra.DynamicsCrmPlugin/Export/DynamicsCrmExportDialog.h"

#include "Ivra.DynamicsCrmPlugin/Export/DynamicsCrmExportTarget.h"
#include "Ivra.DynamicsCrmPlugin/Export/DynamicsCrmExportViewModel.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

constexpr auto View = "qrc:/Ivra/DynamicsCrmPlugin/Export/DynamicsCrmExportDialogView.qml";

}  // namespace

Task<> DynamicsCrmExportDialog::ShowAsync() {
  const auto dialog = MakeShared<DynamicsCrmExportDialog>();
  const Task<DialogResult> closed = Resolve<IDialogService>()->ShowAsync(View, dialog);
  Safe::Forget("onLoaded", dialog->runAsync());
  co_await closed;
}

Task<> DynamicsCrmExportDialog::runAsync() {
  const auto self = SharedFrom(this);
  // The page that is shown knows the export: if that owned the dialog, neither would ever go.
  const std::shared_ptr<IExportUIContext> context(std::shared_ptr<void>(), this);
  const std::exception_ptr failure = co_await FailureOf(
      Resolve<ISessionService>()->ShareFavoritesAsync(DynamicsCrmExportTarget::TargetName, {}, context));
  if (failure) OnError(MessageOf(failure), failure);
  SetHasEnded(true);
}

void DynamicsCrmExportDialog::OnError(const QString& message, const std::exception_ptr&) {
  _pages.Clear();
  SetErrorMessage(message);
  SetHasEnded(true);
}

bool DynamicsCrmExportDialog::Navigate(Framework::Page page, ExportNavigation) {
  _pages.NavigateTo(std::move(page));
  const auto meeting = std::dynamic_pointer_cast<DynamicsCrmExportViewModel>(_pages.Current().ViewModel);
  if (!meeting) return true;
  meeting->SetStopsWhenLeft(false);
  _watching = meeting->RegisterPropertyChanged(&DynamicsCrmExportViewModel::isLoadingChanged,
                                               [this, meeting = meeting.get()] { SetHasEnded(!meeting->IsLoading()); });
  return true;
}

void DynamicsCrmExportDialog::Dismiss() {
  if (!HasEnded()) return;
  if (const auto meeting = std::dynamic_pointer_cast<DynamicsCrmExportViewModel>(_pages.Current().ViewModel))
    meeting->Confirm();
  Close(DialogResult::Primary);
}

}  // namespace Ivra::DynamicsCrmPlugin
