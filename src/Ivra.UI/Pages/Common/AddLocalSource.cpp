#include "Ivra.UI/Pages/Common/AddLocalSource.h"

#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Analytics/UIAction.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Sdk/Services/IPickerService.h"

namespace Ivra::UI {
namespace {

using Core::UI::StorageNames::ProductFolder, Core::UI::StorageNames::ProjectsFolder;

/// Whether projects were saved in the folder, which only universes have.
bool isUniverse(const FilePath& folder) { return Disk::Find(folder, ProjectsFolder).has_value(); }

FilePath folderOfUniverses(const FilePath& picked) {
  if (const auto inner = Disk::Find(picked, ProductFolder); inner && inner->IsFolder) return inner->Path;
  if (picked.Name() == ProductFolder || picked.Parent().IsEmpty()) return picked;
  const auto isOne = [](const Disk::Entry& entry) { return entry.IsFolder && isUniverse(entry.Path); };
  return !isUniverse(picked) && std::ranges::any_of(Disk::List(picked), isOne) ? picked : picked.Parent();
}

}  // namespace

Task<std::shared_ptr<IUniverseSource>> AddLocalSourceAsync(QString actionName) {
  const std::optional<FilePath> picked =
      co_await Resolve<IPickerService>()->PickSingleFolderAsync(Res::Get("AddLocation.Title"));
  if (!picked) co_return nullptr;
  const FilePath folder = co_await ReadDisk(*picked, [path = *picked] { return folderOfUniverses(path); });
  const auto source = co_await Resolve<UniverseService>()->AddCustomLocalSourceAsync(folder);
  Logger("AddLocalSource").UIAction(actionName, {.Properties = {{"FolderName", folder.Name(), "anonym"}}});
  co_return source;
}

}  // namespace Ivra::UI
