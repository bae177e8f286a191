#include "Ivra.WebVisualizerPlugin/Service/OpenInBrowser.h"

#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Platform/Launcher.h"
#include "Ivra.WebVisualizerPlugin/Service/Messages.h"

namespace Ivra::WebVisualizerPlugin {

Task<> LaunchAsync(QUrl address) {
  const TaskSource<bool> taken;
  Resolve<Platform::Launcher>()->Launch(address, [taken](bool isTaken) { taken.SetResult(isTaken); });
  if (!co_await taken.GetTask()) throw Exception(Res::Get("ExportTarget.WebShare.NotOpened"));
}

Task<> OpenInBrowserAsync(QUrl address) {
  if (!IsWebAddress(address)) throw Exception(Res::Get("ExportTarget.WebShare.NotOpened"));
  co_await LaunchAsync(address);
}

}  // namespace Ivra::WebVisualizerPlugin
