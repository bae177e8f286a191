#include "Ivra.UI/Setup/Internal/CompositionRoot.h"

#include "Ivra.Core.UI/Services/ApplicationServices.h"
#include "Ivra.Framework/Core/ServiceList.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Services/TaskService.h"
#include "Ivra.Ink/Handwriting/TesseractRecognizer.h"
#include "Ivra.Platform/Devices/UdevHidWatcher.h"
#include "Ivra.UI/Controls/Board/Input/PenDisplay.h"
#include "Ivra.UI/Items/BoardServices.h"
#include "Ivra.UI/Services/Dialogs/DialogService.h"
#include "Ivra.UI/Services/Logging/LocalAnalyticsClient.h"
#include "Ivra.UI/Services/UIService.h"

namespace Ivra::UI::Setup {

void RegisterStringTables() {
  Res::AddAssembly("Ivra.UI");
  Res::AddAssembly("Ivra.Core.UI");
  Res::AddAssembly("Ivra.Framework");
  Res::AddAssembly("Ivra.Core");
  Res::AddAssembly("Ivra.Common");
}

void RegisterServices() {
  using namespace Framework::ServiceList;
  Core::UI::RegisterApplicationServices();

  // Pens
  Add<Platform::IHidWatcher, Platform::UdevHidWatcher>();
  Add<SamsungFlipWatcher>();
  Add<Ink::IInkRecognizer, Ink::TesseractRecognizer>();

  // Analytics
  Add<Framework::IAnalyticsClient, LocalAnalyticsClient>();

  // The window
  Add<DialogService>();
  Alias<IDialogService, DialogService>();
  Add<ITaskService, Framework::TaskService>();
  Add<UIService>();
  Alias<IUIService, UIService>();
  Add<IBoardServices, BoardServices>();
}

}  // namespace Ivra::UI::Setup
