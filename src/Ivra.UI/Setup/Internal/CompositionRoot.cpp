#include "Ivra.UI/Setup/Internal/CompositionRoot.h"

#include "Ivra.Core/Clipboard/ClipboardService.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Services/Analytics/IvraAnalyticsData.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Services/TaskService.h"
#include "Ivra.Platform/NetworkStatus.h"
#include "Ivra.UI/Services/Dialogs/DialogService.h"
#include "Ivra.UI/Services/Logging/LocalAnalyticsClient.h"
#include "Ivra.UI/Services/UIService.h"

namespace Ivra::UI::Setup {
namespace {

template <class Service, class Class = Service>
void add() {
  if (!Ioc::Instance().IsRegistered<Service>()) Ioc::Instance().Register<Service, Class>();
}

/// One more interface of an object that is a service under the name `Same`.
template <class Service, class Same>
void alias() {
  if (!Ioc::Instance().IsRegistered<Service>()) Ioc::Instance().Register<Service>([] { return Resolve<Same>(); });
}

}  // namespace

void RegisterStringTables() {
  Res::AddAssembly("Ivra.UI");
  Res::AddAssembly("Ivra.Core.UI");
  Res::AddAssembly("Ivra.Framework");
  Res::AddAssembly("Ivra.Core");
  Res::AddAssembly("Ivra.Common");
}

void RegisterServices() {
  // The machine
  add<Platform::INetworkStatus, Platform::NetworkStatus>();
  add<Framework::HttpClientService>();

  // Content
  add<ResourceService>();
  add<ClipboardService>();

  // Analytics
  add<Framework::IvraAnalyticsData>();
  add<Framework::IAnalyticsClient, LocalAnalyticsClient>();

  // The window
  add<DialogService>();
  alias<IDialogService, DialogService>();
  add<ITaskService, Framework::TaskService>();
  add<UIService>();
  alias<IUIService, UIService>();
}

}  // namespace Ivra::UI::Setup
