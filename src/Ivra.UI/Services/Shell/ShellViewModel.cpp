#include "Ivra.UI/Services/Shell/ShellViewModel.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.UI/Services/Logging/LoggerService.h"

namespace Ivra::UI {

LogEntryViewModel::LogEntryViewModel(const LogEntry& entry) {
  SetText(entry.ToString());
  SetIsWarning(entry.Level == Framework::LogEntryLevel::Warn);
  SetIsError(entry.Level > Framework::LogEntryLevel::Warn);
}

ShellViewModel::ShellViewModel(std::shared_ptr<DialogService> dialogs, std::shared_ptr<NoticeService> notices)
    : _dialogs(std::move(dialogs)), _notices(std::move(notices)) {
  _subscriptions += RegisterPropertyChanged(&ShellViewModel::displayLogsChanged, [this] { followLog(); });
  _subscriptions += _pages.Navigated.Subscribe([this] { Safe::Forget(dispatchActivationOnCurrentPageAsync()); });
}

void ShellViewModel::SetAppBackground(std::shared_ptr<Framework::IIvraFile> file) {
  const auto pathOf = [](const auto& each) { return each ? each->Path() : FilePath(); };
  if (pathOf(file) == pathOf(_appBackground)) return;
  _appBackground = file;
  SetBackground(PictureSource(std::move(file)));
}

void ShellViewModel::OnActivation(std::shared_ptr<IAppActivation> activation) {
  if (activation->Handled) return;
  if (_pendingActivation && _pendingActivation != activation && !_pendingActivation->Handled)
    activation->TakeAlong(*_pendingActivation);
  _pendingActivation = std::move(activation);
  Safe::Forget(dispatchActivationOnCurrentPageAsync());
}

Task<> ShellViewModel::dispatchActivationOnCurrentPageAsync() {
  const auto self = SharedFrom(this);
  co_await Yield();
  const auto activation = _pendingActivation;
  const auto page = std::dynamic_pointer_cast<PageViewModelBase>(_pages.Current().ViewModel);
  if (!activation || activation->Handled || !page) co_return;
  const auto handler = std::dynamic_pointer_cast<IActivationHandlerPage>(page);
  if (!handler) co_return page->OnPageWanted();
  activation->Handled = true;  // First, so that a navigation on its behalf does not offer it again.
  co_await Resolve<ITaskService>()->CheckAsync([&] { return handler->HandleActivationAsync(activation); });
}

void ShellViewModel::OnBackRequested() {
  if (_dialogs->IsOpen()) return _dialogs->DismissTop();
  if (const auto page = std::dynamic_pointer_cast<PageViewModelBase>(_pages.Current().ViewModel))
    Safe::Run([&] { page->OnBackRequested(); });
}

bool ShellViewModel::OnCloseRequested() {
  const auto page = std::dynamic_pointer_cast<PageViewModelBase>(_pages.Current().ViewModel);
  return !page || page->OnCloseRequested();
}

void ShellViewModel::ToggleFullscreen() {
  Safe::Run("onFullScreenButtonClicked", [ui = Resolve<IUIService>()] {
    if (!ui->LeaveFullscreen()) ui->TryEnterFullscreen();
  });
}

void ShellViewModel::followLog() {
  if (!DisplayLogs()) return _lastLogs.Dispose();
  _lastLogs.Follow(Resolve<LoggerService>()->LastLogs(),
                   [](const LogEntry& entry) { return MakeShared<LogEntryViewModel>(entry); });
}

}  // namespace Ivra::UI
