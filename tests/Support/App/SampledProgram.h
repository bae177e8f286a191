#pragma once
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.UI.SideloadedApp/Plugins.h"
#include "Support/App/PresentedProject.h"
#include "Support/FakeLiveMedia.h"
#include "Support/FakePickers.h"

namespace Ivra::Testing {

/// The program with all its plug-ins, and a universe that holds all of samples/. Only devices and pickers are played.
/// Whoever includes this links ${IVRA_PROGRAM_LIBRARIES}.
class SampledProgram : public PresentedProject {
 public:
  SampledProgram() : PresentedProject(prepare()) {
    const FilePath samples = FilePath(QCoreApplication::applicationDirPath()).Parent().Parent() / "samples";
    for (const Disk::Entry& universe : Disk::List(samples))
      if (universe.IsFolder && !universe.Path.Name().startsWith('_'))
        Disk::Copy(universe.Path, Project.Folder() / universe.Path.Name(), Disk::IfTaken::Fail);
  }

  /// From the open project. Null for a kind that is never shown by itself.
  std::shared_ptr<Core::Item> SampleOf(const Sdk::ItemExtensionInfo& kind) const {
    for (const auto& item : Project->UniverseRootItem()->AllContentItems())
      if (&item->ExtensionInfo() == &kind) return item;
    return Project->TryFindItem({.Origin = ItemRelativeOriginType::Plugin, .TypeId = kind.Id});
  }

 private:
  static AppOptions prepare() {
    Disk::CreateFolder(ApplicationData::LocalCacheFolder());
    const JsonObject workspace{{"disableBackgroundItemsPreparation", true}};  // Of documents, by LibreOffice.
    Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json",
                      PrintJson(JsonObject{{"kova", JsonObject{{"workspace", workspace}}}}));
    FakeLiveMedia::Install();
    FakePickers::Install();
    return {.Plugins = UI::ProgramPlugins(), .Size = {1920, 1080}};
  }
};

}  // namespace Ivra::Testing
