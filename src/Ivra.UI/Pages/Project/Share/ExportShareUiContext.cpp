#include "Ivra.UI/Pages/Project/Share/ExportShareUiContext.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Export/InstanceExportException.h"
#include "Ivra.UI/Controls/Board/Instance/ItemInstanceViewModel.h"
#include "Ivra.UI/Pages/Project/Share/ShareDialogViewModel.h"
#include "Ivra.UI/Pages/Project/Share/SharePages.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"ExportShareUiContext"};

/// The instance that ended the share, if it was one.
std::shared_ptr<IItemInstance> culpritOf(const std::exception_ptr& failure) {
  try {
    if (failure) std::rethrow_exception(failure);
  } catch (const Sdk::InstanceExportException& ofInstance) {
    return ofInstance.Instance.lock();
  } catch (...) {
  }
  return nullptr;
}

}  // namespace

void ExportShareUiContext::Cancel() {
  if (_stop.request_stop()) logger.Debug("Share with " + _target->ActionLogUI() + " canceled");
}

void ExportShareUiContext::OnGoingBack() {
  const auto dialog = owner();
  if (dialog && dialog->Pages()->Current().Address == ShareProgressViewModel::View) BackRequested.Raise();
}

UIProgress ExportShareUiContext::GetDefaultProgressUI(const QString& title, bool disableMainAction) {
  const auto progress = std::make_shared<UIProgressInfo>();
  progress->Report(title.isEmpty() ? Res::Get("ProjectPage.ShareFlyout.ShareInProgress") : title);
  Navigate(Page::Of<ShareProgressViewModel>(progress),
           {.DisableMainAction = disableMainAction, .RemoveFromHistoryWhenLeft = true});
  return progress;
}

void ExportShareUiContext::OnError(const QString& message, const std::exception_ptr& failure) {
  logger.Error("Share error reported by " + _target->ActionLogUI() + ":  " + message);
  _hasFailed = true;
  QString shown = message;
  const auto dialog = owner();
  if (const auto culprit = culpritOf(failure); culprit && dialog) {
    shown = Res::Format("Export.CannotExport", LabelOf(*culprit), MessageOf(failure));
    if (dialog->LeaveOut(culprit)) shown += "\n\n" + Res::Get("ProjectPage.ShareFlyout.Error.ShareTheRest");
  }
  const QString reason = failure ? MessageOf(failure) : QString();
  Navigate(Page::Of<ShareErrorViewModel>(shown, shown.contains(reason) ? QString() : reason), {});
}

Task<bool> ExportShareUiContext::RequestUserOptionsAsync(std::shared_ptr<ExportTargetContextInfo> info) {
  logger.Debug("Share with " + _target->ActionLogUI() + " requested user options");
  if (info->ConcatInPdf) co_return true;

  // What was made under the first answer is of no use under another.
  const auto restart = [owner = _owner, target = _target] {
    if (const auto dialog = owner.lock()) Safe::Forget("Restart", dialog->ShareWithTargetAsync(target));
  };
  _options = MakeShared<ShareOptionsViewModel>(restart);
  Navigate(Page::On(ShareOptionsViewModel::View, _options), {});
  try {
    info->ConcatInPdf = co_await WaitAsync(_options->AnswerAsync(), Token());
  } catch (const OperationCanceledException&) {
    co_return false;
  }
  co_return true;
}

void ExportShareUiContext::Back() {
  if (const auto dialog = owner()) dialog->GoBack();
}

bool ExportShareUiContext::Navigate(Page page, ExportNavigation how) {
  const auto dialog = owner();
  if (!dialog) return false;
  logger.Debug("Navigation to " + page.Name());
  dialog->Navigate(std::move(page), how);
  return true;
}

}  // namespace Ivra::UI
