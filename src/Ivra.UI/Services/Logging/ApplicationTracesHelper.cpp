#include "Ivra.UI/Services/Logging/ApplicationTracesHelper.h"

#include <QDesktopServices>

#include "Ivra.Framework/Core/Ioc.h"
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
  Logger("ApplicationTracesHelper").UIAction(actionName);
  const ExportArgs traces{.Title = "Kovalis traces", .Files = {FileAt(co_await GetTracesFileAsync())}};
  co_await Resolve<IExportService>()->ExportContentAsync(DefaultShareTargets::WindowsShareUITarget,
                                                         Resolve<ISessionService>()->Project(), traces);
}

Task<> OpenTracesFolderAsync() {
  const FilePath folder = (co_await GetTracesFileAsync()).Parent();
  if (!QDesktopServices::openUrl(folder.ToUrl())) throw Exception(Res::Format("Traces.CannotOpen", folder.ToString()));
}

}  // namespace Ivra::UI::ApplicationTracesHelper
