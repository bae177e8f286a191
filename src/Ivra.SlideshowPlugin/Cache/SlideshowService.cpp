#include "Ivra.SlideshowPlugin/Cache/SlideshowService.h"

#include <QCryptographicHash>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.SlideshowPlugin/Cache/DocumentCache.h"

namespace Ivra::SlideshowPlugin {
namespace {

constexpr Milliseconds quietTime = 5min;
constexpr int daysToKeep = 30;

FilePath cacheRoot() { return ApplicationData::LocalCacheFolder() / "slideshowCache"; }

/// `otherwise` for one that cannot be read to its end: its pages may still be drawn.
Task<FilePath> folderByContentAsync(std::shared_ptr<IIvraFile> document, QString name, FilePath otherwise) {
  try {
    const auto stream = co_await document->OpenStreamForReadAsync();
    co_return co_await ReadInBackground(stream, [name](QIODevice& content) {
      QCryptographicHash hash(QCryptographicHash::Sha1);
      hash.addData(name.toUtf8());
      hash.addData(&content);
      return cacheRoot() / (QString::fromLatin1(hash.result().toHex()) + '_' + QString::number(content.size()));
    });
  } catch (const std::exception&) {
    co_return otherwise;
  }
}

Task<SlideshowService::Imported> importAsync(std::shared_ptr<IIvraFile> document, Task<FilePath> folder, bool isNew,
                                             std::optional<int> dpi) {
  const auto preferences = std::make_shared<SlideshowUserPreferences>(folder);
  const Task<> loading = isNew ? CompletedTask() : preferences->LoadAsync();
  const auto slides = std::make_shared<DocumentCache>(document, folder, isNew, dpi)->GetSlidesAsync();
  const auto imported = std::make_shared<ImportedSlideshow>();
  imported->Slides = co_await slides;
  co_await loading;
  imported->UserPreferences = preferences;
  co_return imported;
}

/// To look through a large document takes a while. Where the cache has none of that size, nobody waits for it.
Task<SlideshowService::Imported> importByContentAsync(std::shared_ptr<IIvraFile> document, qint64 size,
                                                      Task<FilePath> folder, std::optional<int> dpi) {
  const bool isNew = co_await RunInBackground(
      [size] { return QDir(cacheRoot().ToString()).entryList({"*_" + QString::number(size)}).isEmpty(); });
  co_return co_await importAsync(document, folder, isNew, dpi);
}

}  // namespace

Task<FilePath> SlideshowService::CacheFolderOfAsync(std::shared_ptr<IIvraStoreItem> source) {
  const IvraBasicProperties facts = co_await source->GetBasicPropertiesAsync();
  co_return cacheRoot() /
      (Framework::Hash(source->Path().ToString()) + '_' + QString::number(facts.DateModified.toMSecsSinceEpoch()));
}

Task<SlideshowService::Imported> SlideshowService::ImportSlideshowFileAsync(std::shared_ptr<IIvraFile> document,
                                                                            std::optional<int> dpi,
                                                                            QString importedAs) {
  const FilePath folder = co_await CacheFolderOfAsync(document);
  const qint64 size = (co_await document->GetBasicPropertiesAsync()).Size;
  const Place place{folder, importedAs, size};
  if (const Imported known = _inUse[place].lock()) co_return known;
  if (const auto other = _running.find(place); other != _running.end()) co_return co_await other->second;

  const bool isInCloud = std::dynamic_pointer_cast<IIvraCloudFile>(document) != nullptr;  // Its path lasts.
  const Task<Imported> import =
      importedAs.isEmpty() || isInCloud
          ? importAsync(document, TaskFromResult(folder), false, dpi)
          : importByContentAsync(document, size, folderByContentAsync(document, importedAs, folder), dpi);
  _running.emplace(place, import);
  const std::exception_ptr failure = co_await FailureOf(import);
  _running.erase(place);
  if (!failure) _inUse[place] = import.Result();
  _tidying.Start(quietTime, [this] { removeUnusedPages(); });
  co_return import.Result();
}

void SlideshowService::removeUnusedPages() {
  std::erase_if(_inUse, [](const auto& each) { return each.second.expired(); });
  std::set<FilePath> inUse;
  for (const auto& [place, imported] : _inUse)
    if (const Task<FilePath> folder = imported.lock()->UserPreferences->CacheFolder(); folder.IsDone())
      inUse.insert(folder.Result());
  const auto remove = [inUse, oldest = Clock::Current().Now().addDays(-daysToKeep).toMSecsSinceEpoch()] {
    if (!Disk::Exists(cacheRoot())) return;
    for (const Disk::Entry& folder : Disk::List(cacheRoot()))
      if (!inUse.contains(folder.Path) && DocumentCache::LastUseOf(folder.Path) < oldest)
        DocumentCache::Empty(folder.Path);
  };
  Safe::Check(remove, "removeUnusedPages").RunInBackgroundAndForget();
}

Task<> SlideshowService::ClearCacheAsync(ItemProgressInfo) {
  _inUse.clear();
  return RunInBackground([root = cacheRoot()] { Disk::Delete(root); });
}

}  // namespace Ivra::SlideshowPlugin
