#include "Ivra.UI/Pages/Common/AddLocalSource.h"

#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Core.UI/Storage/StorageNames.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Analytics/UIAction.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Sdk/Services/IPickerService.h"

namespace Ivra::UI {
namespace {

FilePath folderOfUniverses(const FilePath& picked) {
  using Core::UI::StorageNames::ProductFolder;
  if (const auto inner = Disk::Find(picked, ProductFolder); inner && inner->IsFolder) return inner->Path;
  return picked.Name() == ProductFolder || picked.Parent().IsEmpty() ? picked : picked.Parent();
}

}  // namespace

Task<std::shared_ptr<IUniverseSource>> AddLocalSourceAsync(QString actionName) {
  const std::optional<FilePath> picked = co_await Resolve<IPickerService>()->PickSingleFolderAsync();
  if (!picked) co_return nullptr;
  const FilePath folder = co_await ReadDisk(*picked, [path = *picked] { return folderOfUniverses(path); });
  const auto source = co_await Resolve<UniverseService>()->AddCustomLocalSourceAsync(folder);
  Logger("AddLocalSource").UIAction(actionName, {.Properties = {{"FolderName", folder.Name(), "anonym"}}});
  co_return source;
}

}  // namespace Ivra::UI
