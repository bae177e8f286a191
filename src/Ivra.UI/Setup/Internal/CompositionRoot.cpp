#include "Ivra.UI/Setup/Internal/CompositionRoot.h"

#include "Ivra.Core.Activities/ActivitiesService.h"
#include "Ivra.Core.UI/Services/ApplicationServices.h"
#include "Ivra.Framework/Core/ServiceList.h"
#include "Ivra.Framework/Services/TaskService.h"
#include "Ivra.Ink/Handwriting/TesseractRecognizer.h"
#include "Ivra.Platform/Devices/UdevHidWatcher.h"
#include "Ivra.Platform/MailComposer.h"
#include "Ivra.Platform/ScreenCapture/IScreenCapture.h"
#include "Ivra.UI.Editor.Model/EditorService.h"
#include "Ivra.UI.Editor/Page/EditUniverse.h"
#include "Ivra.UI/Controls/Board/Input/PenDisplay.h"
#include "Ivra.UI/Pages/Project/Actions/BoardServices.h"
#include "Ivra.UI/Pages/Start/Map/UniversesMap.h"
#include "Ivra.UI/Pages/Start/Notifications/NotificationsService.h"
#include "Ivra.UI/Pages/Start/StartPageExtensions.h"
#include "Ivra.UI/Services/Dialogs/DialogService.h"
#include "Ivra.UI/Services/Export/ExportHelper.h"
#include "Ivra.UI/Services/Export/ExportService.h"
#include "Ivra.UI/Services/ExternalAppService.h"
#include "Ivra.UI/Services/Import/ImportService.h"
#include "Ivra.UI/Services/Logging/LocalAnalyticsClient.h"
#include "Ivra.UI/Services/Pickers/PickerService.h"
#include "Ivra.UI/Services/Render/RenderService.h"
#include "Ivra.UI/Services/Shell/NoticeService.h"
#include "Ivra.UI/Services/Shell/UIService.h"

namespace Ivra::UI::Setup {

void RegisterServices() {
  using namespace Framework::ServiceList;
  Core::UI::RegisterApplicationServices();

  // Pens
  Add<Platform::IHidWatcher, Platform::UdevHidWatcher>();
  Add<SamsungFlipWatcher>();
  Add<Ink::IInkRecognizer, Ink::TesseractRecognizer>();

  // Analytics
  Add<Framework::IAnalyticsClient, LocalAnalyticsClient>();

  // Pictures and exports
  Add<RenderService>();
  Alias<IRenderService, RenderService>();
  Add<ExportHelper>();
  Alias<IExportHelper, ExportHelper>();
  Add<IExportService, ExportService>();
  Add<IPickerService, PickerService>();
  Add<Platform::MailComposer>();

  // The audience
  Add<Core::Activities::ActivitiesService>();
  Alias<Sdk::IActivitiesService, Core::Activities::ActivitiesService>();
  Alias<Sdk::ICoreActivitiesService, Core::Activities::ActivitiesService>();

  // Imports and helper programs
  Add<Sdk::IImportService, ImportService>();
  Add<Platform::IScreenCapture>(Platform::CreateScreenCapture);
  Add<Sdk::IExternalAppService, ExternalAppService>();
  Alias<Sdk::IFullTrustProcessService, Sdk::IExternalAppService>();

  // The universe editor
  Add<IEditorService, Editor::EditorService>();

  // The window
  Add<DialogService>();
  Alias<IDialogService, DialogService>();
  Add<NoticeService>();
  Alias<INoticeService, NoticeService>();
  Add<ITaskService, Framework::TaskService>();
  Add<UIService>();
  Alias<IUIService, UIService>();
  Add<NotificationsService>();
  Add<IBoardServices, BoardServices>();
  Add<StartPageExtensions>([] {
    return std::make_shared<StartPageExtensions>(StartPageExtensions{
        .Viewers = {{StartPageMode::Map, MakeUniversesMap}, {StartPageMode::Categories, MakeUniversesMap}},
        .CreateUniverse = Editor::CreateUniverseAsync,
        .EditUniverse = Editor::EditUniverseAsync});
  });
}

}  // namespace Ivra::UI::Setup
