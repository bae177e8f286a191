#include "Ivra.UI/Pages/Project/Share/ShareDialogViewModel.h"

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI/Controls/Board/Instance/ItemInstanceViewModel.h"
#include "Ivra.UI/Pages/Project/Share/ExportShareUiContext.h"

namespace Ivra::UI {
namespace {

QString labelOf(const IProject& project) {
  if (!project.Name().trimmed().isEmpty()) return project.Name();
  const auto& universe = project.UniverseInfo();
  return universe->IsEmpty() ? Res::Get("ProjectPage.ShareFlyout.KOVAProject") : universe->FriendlyName();
}

}  // namespace

Task<> ShareDialog::ShowAsync(ShareMode mode, std::shared_ptr<IItemInstance> instance) {
  const auto app = Resolve<AppService>();
  const auto dialog =
      MakeShared<ShareDialogViewModel>(app->RequireProject(), mode, ItemInstances(instance ? 1 : 0, instance));
  const Subscription closing = app->ProjectClosed.Subscribe([&] { dialog->Close(); });
  const Subscription ending([&] { dialog->Cleanup(); });
  co_await Resolve<IDialogService>()->ShowAsync(ShareDialogViewModel::View, dialog);
}

ShareDialogViewModel::ShareDialogViewModel(const std::shared_ptr<IProject>& project, ShareMode mode,
                                           ItemInstances instances)
    : _projectLabel(labelOf(*project)),
      _selection(MakeShared<ShareSelectionViewModel>(project, mode, std::move(instances))) {
  _subscriptions +=
      _selection->TargetChosen.Subscribe([this](const auto& target) { Safe::Forget(ShareWithTargetAsync(target)); });
  _subscriptions += _pages.Navigated.Subscribe([this] {
    if (_pages.Current().ViewModel == _selection) setCurrentContext(nullptr);
  });
  showSelection();
}

Task<> ShareDialogViewModel::ShareWithTargetAsync(std::shared_ptr<IExportTarget> target) {
  const auto self = SharedFrom(this);
  const auto context = std::make_shared<ExportShareUiContext>(self, target);
  setCurrentContext(context);

  const ItemInstances instances = _selection->SelectedInstances();
  Core::UI::ShareOptions options{.IncludeWorkspaceCapture = _selection->IsProjectThumbnailSelected(),
                                 .FavoriteItemsSharing = _selection->SelectedShareMode() == ShareMode::Selection};
  if (instances.size() == 1 && !options.IncludeWorkspaceCapture) options.Title = LabelOf(*instances.front());
  const std::exception_ptr failure = co_await FailureOf(
      Resolve<AppService>()->ShareAsync(target->TargetId(), instances, options, context->Token(), context));
  ClassLogger().Info(Format("Share with {0} completed (cancelled={1})", target->ActionLogUI(), context->IsCancelled()));
  if (_context != context) co_return;

  if (IsCancellation(failure)) {
    ClassLogger().Warn("Sharing has been cancelled.");
    Close();
  } else if (context->IsCancelled()) {
    showSelection();
  } else if (failure) {
    context->OnError(MessageOf(failure), failure);
  } else if (!context->HasFailed()) {
    Close(DialogResult::Primary);
  }
}

bool ShareDialogViewModel::LeaveOut(const std::shared_ptr<IItemInstance>& instance) {
  _selection->Deselect(instance);
  return !_selection->SelectedInstances().empty();
}

void ShareDialogViewModel::Navigate(Page page, ExportNavigation how) {
  SetEnableMainAction(!how.DisableMainAction);
  const bool dropsShown = std::exchange(_dropsShownPage, how.RemoveFromHistoryWhenLeft);
  if (how.ClearHistory) _pages.Clear();
  if (dropsShown || page.View == _pages.Current().Address)
    _pages.Replace(std::move(page));
  else
    _pages.NavigateTo(std::move(page));
}

void ShareDialogViewModel::GoBack() {
  if (!_pages.CanGoBack()) return;
  if (const auto context = _context) context->OnGoingBack();
  if (!_context || _context->IsCancelled() || _context->HasFailed()) return showSelection();
  _dropsShownPage = false;
  SetEnableMainAction(true);
  _pages.GoBack();
}

void ShareDialogViewModel::Dismiss() {
  if (EnableMainAction()) Close();
}

void ShareDialogViewModel::Cleanup() {
  _subscriptions.Clear();
  _selection->Cleanup();
  setCurrentContext(nullptr);
}

void ShareDialogViewModel::setCurrentContext(std::shared_ptr<ExportShareUiContext> context) {
  if (const auto previous = std::exchange(_context, std::move(context))) previous->Cancel();
  SetContextLabel(_context ? _context->Title() : _projectLabel);
}

void ShareDialogViewModel::showSelection() {
  Navigate(Page::On(ShareSelectionViewModel::View, _selection), {.ClearHistory = true});
}

}  // namespace Ivra::UI
