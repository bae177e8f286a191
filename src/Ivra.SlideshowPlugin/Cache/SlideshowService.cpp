#include "Ivra.SlideshowPlugin/Cache/SlideshowService.h"

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.SlideshowPlugin/Cache/DocumentCache.h"

namespace Ivra::SlideshowPlugin {
namespace {

FilePath cacheRoot() { return ApplicationData::LocalCacheFolder() / "slideshowCache"; }

Task<SlideshowService::Imported> importAsync(std::shared_ptr<IIvraFile> document, FilePath folder,
                                             std::optional<int> dpi) {
  const auto preferences = SlideshowService::LoadUserPreferencesAsync(folder);
  const auto slides = std::make_shared<DocumentCache>(document, folder, dpi)->GetSlidesAsync();
  const auto imported = std::make_shared<ImportedSlideshow>();
  imported->Slides = co_await slides;
  imported->UserPreferences = co_await preferences;
  co_return imported;
}

}  // namespace

Task<FilePath> SlideshowService::CacheFolderOfAsync(std::shared_ptr<IIvraStoreItem> source) {
  const IvraBasicProperties facts = co_await source->GetBasicPropertiesAsync();
  co_return cacheRoot() /
      (Framework::Hash(source->Path().ToString()) + '_' + QString::number(facts.DateModified.toMSecsSinceEpoch()));
}

Task<std::shared_ptr<SlideshowUserPreferences>> SlideshowService::LoadUserPreferencesAsync(FilePath cacheFolder) {
  return RunInBackground([cacheFolder] { return std::make_shared<SlideshowUserPreferences>(cacheFolder); });
}

Task<SlideshowService::Imported> SlideshowService::ImportSlideshowFileAsync(std::shared_ptr<IIvraFile> document,
                                                                            std::optional<int> dpi) {
  const FilePath folder = co_await CacheFolderOfAsync(document);
  if (const Imported known = _inUse[folder].lock()) co_return known;
  if (const auto other = _running.find(folder); other != _running.end()) co_return co_await other->second;

  const Task<Imported> import = importAsync(document, folder, dpi);
  _running.emplace(folder, import);
  const std::exception_ptr failure = co_await FailureOf(import);
  _running.erase(folder);
  if (!failure) _inUse[folder] = import.Result();
  co_return import.Result();
}

Task<> SlideshowService::ClearCacheAsync(ItemProgressInfo) {
  _inUse.clear();
  return RunInBackground([root = cacheRoot()] { Disk::Delete(root); });
}

}  // namespace Ivra::SlideshowPlugin
