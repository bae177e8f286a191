#include "Ivra.UI.Editor.Model/Actions/Internal/Sources.h"

#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/WriteDisk.h"
#include "Ivra.UI.Editor.Model/Files/RecycleBin.h"

namespace Ivra::UI::Editor {
namespace {

Task<FilePath> fetchAsync(FilePath bin, std::shared_ptr<IIvraStoreItem> item, std::stop_token token) {
  const FilePath place =
      co_await WriteDisk({bin}, [bin, name = item->Name()] { return RecycleBin::NewPlace(bin, name); });
  const auto folder = FolderAt(bin);
  if (const auto file = item->AsFile()) {
    co_await file->CopyAsync(folder, place.Name(), NameCollisionOption::FailIfExists);
  } else {
    const auto copy =
        co_await item->AsFolder()->CopyAsync(folder, CreationCollisionOption::GenerateUniqueName, {}, token);
    co_await copy->RenameAsync(place.Name());
  }
  ThrowIfStopped(token);
  co_return place;
}

}  // namespace

Task<std::vector<CopySource>> GetSourcesAsync(FilePath bin, std::vector<std::shared_ptr<IIvraStoreItem>> items,
                                              ItemProgressInfo progress) {
  std::vector<CopySource> sources;
  for (const auto& item : items) {
    CopySource source{.Name = item->Name(), .IsFolder = item->AsFolder() != nullptr};
    source.Extension = Resolve<Core::ResourceService>()->ExtensionOf(
        source.Name, source.IsFolder ? ResourceStoreType::Directory : ResourceStoreType::File);
    if (const auto path = item->DiskPath()) {
      source.Path = *path;
    } else {
      progress.OnProgress(Res::Format("Editor.Copying", source.Name));
      source.Path = co_await fetchAsync(bin, item, progress.CancellationToken);
      source.IsFetched = true;
    }
    sources.push_back(std::move(source));
  }
  co_return sources;
}

FilePath MakeCopyOf(const CopySource& source, const QString& name, const ItemProgressInfo& progress,
                    FileChanges& changes) {
  if (source.IsFetched) return changes.Adopt(source.Path);
  const QString text = Res::Format("Editor.Copying", source.Name);
  Disk::CopyProgress copying;
  if (progress.Receiver)
    copying.OnBytes = [&](qint64 copied, qint64 total) {
      const double fraction = total > 0 ? static_cast<double>(copied) / static_cast<double>(total) : 1;
      Framework::PostHome([progress, text, fraction] { progress.Report(text, fraction); });
    };
  return changes.MakeCopy(source.Path, name, progress.CancellationToken, copying);
}

}  // namespace Ivra::UI::Editor
