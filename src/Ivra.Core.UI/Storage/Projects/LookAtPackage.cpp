#include "Ivra.Core.UI/Storage/Projects/LookAtPackage.h"

#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Core.UI/Storage/Projects/ProjectFileInfo.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Storage/AskDisk.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::Core::UI {
namespace {

using namespace ProjectFolders;

/// Fails where the cloud does not answer: the local copy may be an hour old.
Task<PackageNews> lookInCloudAsync(PackagePlace place, std::shared_ptr<IProjectFileInfo> known) {
  using enum PackageFate;
  const auto folder = co_await FolderOfAsync(known->StorageFile());
  if (const auto cloud = std::dynamic_pointer_cast<IIvraCloudFolder>(folder)) co_await cloud->UpdateChildrenAsync();
  PackageNews news{Deleted};
  for (const auto& packages : co_await ProjectsInAsync(folder)) {
    const File latest = packages.front();
    const IvraBasicProperties facts = co_await latest->GetBasicPropertiesAsync();
    QStringList saves = (co_await MetaDataOfAsync(latest)).Saves;
    const bool isOldCopy = latest->Attributes().testFlag(Framework::FileAttribute::LocallyIncomplete);
    if (isOldCopy && facts.DateModified != known->DateModified())
      saves.clear();  // What somebody has saved can't be had.
    const PackageFate fate = place.FateOf(saves);
    if (news.Latest && fate == MadeWithoutOurs) continue;  // Another project, which a sync program has put there.
    news.Fate = fate == Unchanged && latest->Name() != place.FileName ? Renamed : fate;
    news.Latest =
        std::make_shared<ProjectFileInfo>(known->Universe(), known->Store(), latest, known->RelativeId(), facts, saves);
  }
  if (news.Fate == Unchanged) news.Latest.reset();
  co_return news;
}

}  // namespace

Task<PackageNews> LookAtPackageAsync(PackagePlace place, std::shared_ptr<IProjectFileInfo> known) {
  if (!known->StorageFile()->DiskPath()) co_return co_await lookInCloudAsync(place, known);

  using enum PackageFate;
  const FilePath folder = FilePath(place.DiskPath).Parent();
  const auto look = [place, folder, saved = known->DateModified()] {
    PackagePlace::Found found = place.Look();
    const FilePath now = found.Fate == Renamed ? found.Latest->File.Path.Parent() : folder;
    if (now != folder && Disk::Stat(now).value_or(Disk::Entry()).Created() > saved) found.Fate = Copied;
    return found;
  };
  const PackagePlace::Found found = co_await ResultOr(AskDisk(folder, look), {OutOfReach});
  const bool isAway =
      found.Fate == Deleted && co_await LookForAsync(folder, LocationOf(folder)) == Presence::OutOfReach;
  if (!found.Latest) co_return {isAway ? OutOfReach : found.Fate};
  const Disk::Entry& file = found.Latest->File;
  const QDateTime date = file.ModifiedMs ? file.Modified() : QDateTime();
  co_return {found.Fate,
             std::make_shared<ProjectFileInfo>(known->Universe(), known->Store(), FileAt(file.Path),
                                               known->IsExternal() ? QString() : file.Path.Parent().Name(),
                                               IvraBasicProperties{date, date, file.Size}, found.Latest->Meta().Saves)};
}

}  // namespace Ivra::Core::UI
