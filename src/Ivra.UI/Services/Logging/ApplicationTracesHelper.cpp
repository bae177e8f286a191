/*
 * Finds the latest log file, shares it, or opens its folder. Both actions start from
 * GetTracesFileAsync, whose exception ends them where there is no file yet.
 */
#include "Ivra.UI/Services/Logging/ApplicationTracesHelper.h"

#include "Ivra.Core.UI/Services/App/NativeOpening.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Sdk/Export/DefaultShareTargets.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Ivra.UI/Services/Logging/LoggerService.h"

namespace Ivra::UI::ApplicationTracesHelper {

Task<FilePath> GetTracesFileAsync() {
  const std::optional<FilePath> file = co_await Resolve<LoggerService>()->GetLastLogFileAsync();
  if (!file) throw InvalidOperationException(Res::Get("Traces.None"));
  co_return *file;
}

Task<> ShareApplicationTracesAsync(QString actionName) {
  // Logged before the file is looked up, so the action is recorded even if sharing then fails.
  Logger("ApplicationTracesHelper").UIAction(actionName);
  const ExportArgs traces{.Title = Res::Get("Traces.Share"), .Files = {FileAt(co_await GetTracesFileAsync())}};
  co_await Resolve<IExportService>()->ExportContentAsync(DefaultShareTargets::WindowsShareUITarget,
                                                         Resolve<ISessionService>()->Project(), traces);
}

Task<> OpenTracesFolderAsync() {
  const FilePath folder = (co_await GetTracesFileAsync()).Parent();
  // Only a failed launch leads on to the dialog, which names the folder so that the user can find
  // it by hand.
  if (co_await LaunchAsync(folder.ToUrl())) co_return;
  co_await Resolve<IDialogService>()->AskAsync(
      {.Title = Res::Get("Traces.Title"), .Text = Res::Format("Traces.CannotOpen", folder.ToString())});
}

}  // namespace Ivra::UI::ApplicationTracesHelper
