#include "Ivra.OutlookO365Plugin/OutlookO365ExportTarget.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/WriteDisk.h"
#include "Ivra.OutlookO365Plugin/OutlookViewModel.h"
#include "Ivra.Sdk/Project/IProject.h"
#include "Ivra.Sdk/Settings/ISettings.h"

namespace Ivra::OutlookO365Plugin {

QString OutlookO365ExportTarget::Icon() const { return Glyphs::Mail; }
QString OutlookO365ExportTarget::Name() const { return Res::Get("ExportTarget.Outlook.Name"); }
QString OutlookO365ExportTarget::Description() const { return Res::Get("ExportTarget.Outlook.Description"); }

bool OutlookO365ExportTarget::IsActive(const std::shared_ptr<Sdk::IProject>& project) const {
  std::optional<bool> isDisabled;
  if (const auto universe = project ? project->UniverseRootItem() : nullptr)
    isDisabled = universe->Metadata().TryGetValue<bool>("outlook.disabled");
  return !isDisabled.value_or(
      Resolve<ISettings>()->RequestPluginSettingsSection("outlook")->GetValue("disabled", false));
}

Task<> OutlookO365ExportTarget::ShowExportUIAsync(std::shared_ptr<Sdk::IExportContext> context) {
  const auto draft = MakeShared<OutlookViewModel>(context, Resolve<MailService>());
  co_await EndSoonAsync(draft->ShowAsync(), context->CancellationToken());
}

}  // namespace Ivra::OutlookO365Plugin
