#include "Ivra.UI/Pages/Project/SideBar/ImportActionsGroup.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::UI {

using Sdk::IImportService, Sdk::IImportSource, Sdk::IImportSourceCollection;

ImportActionsGroup::ImportActionsGroup(const IProject& project) {
  SetIsAvailable(!Resolve<ISettings>()->Get(Settings::Workspace::Ui::DisableImported) &&
                 !project.UniverseMetadata().GetValue("noImported", false));
}

void ImportActionsGroup::OnFlyoutOpening() {
  SetIsActive(true);
  SetGroupName({});
  Offers offers;
  try {
    const auto imports = Resolve<IImportService>();
    std::ranges::copy(imports->GetImportSources(), std::back_inserter(offers));
    offers.push_back(imports->GetCaptureCollection());
    offers.push_back(imports->GetStreamableSourceCollection());
  } catch (const std::exception&) {
    ClassLogger().Error("Failed to build Menu Flyout", std::current_exception());
  }
  std::erase_if(offers, [](const auto& offer) { return !offer || !offer->IsAvailable(); });
  list(std::move(offers));
}

void ImportActionsGroup::list(Offers offers) {
  QVariantList entries;
  Safe::Run("Failed to build Menu Flyout", [&] {
    for (const auto& offer : offers) {
      auto* const group = dynamic_cast<IImportSourceCollection*>(offer.get());
      entries << QVariantMap{{"icon", offer->Icon()},
                             {"name", offer->Name()},
                             {"isGroup", group != nullptr},
                             {"isEnabled", !group || group->Sources().Count() > 0}};
    }
  });
  _offers = std::move(offers);
  SetEntries(entries);
}

void ImportActionsGroup::Choose(int index) {
  const auto offer = _offers.at(index);
  if (const auto group = std::dynamic_pointer_cast<IImportSourceCollection>(offer)) {
    SetGroupName(group->Name());
    return list({group->Sources().begin(), group->Sources().end()});
  }

  const auto source = std::dynamic_pointer_cast<IImportSource>(offer);
  ClassLogger().UIAction("Import." + source->ItemTypeName(), {.Properties = {{"Id", source->TargetId()}}});
  const auto run = [source] { return source->ImportAsync(Resolve<ISessionService>()); };
  Safe::Forget(Resolve<ITaskService>()->CheckAsync(run));
}

}  // namespace Ivra::UI
