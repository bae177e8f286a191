#include "Ivra.UI/Services/Export/Internal/ExportUIContext.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI::Export {

UIProgress ExportUIContext::GetDefaultProgressUI(const QString& title, bool disableMainAction) {
  std::function<void()> cancel;
  if (!disableMainAction) cancel = [stop = _stop]() mutable { stop.request_stop(); };
  const auto progress = std::make_shared<UIProgressInfo>();
  const auto shown = std::make_shared<std::pair<UIProgress, Subscription>>(
      progress, Resolve<IDialogService>()->OnProgressLoading(
                    progress, title.isEmpty() ? Res::Get("ExportTarget.Exporting") : title, cancel));
  return {shown, progress.get()};
}

void ExportUIContext::OnError(const QString& message, const std::exception_ptr&) {
  const Question failure{.Title = Res::Get("TaskService.Failure.Title"), .Text = message, .IsFailure = true};
  Safe::Forget(Resolve<IDialogService>()->AskAsync(failure));
}

bool ExportUIContext::Navigate(Framework::Page page, ExportNavigation) {
  throw NotSupportedException("This export has no place in which to show " + page.Name() + ".");
}

}  // namespace Ivra::UI::Export
