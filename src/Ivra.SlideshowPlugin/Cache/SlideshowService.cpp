#include "Ivra.SlideshowPlugin/Cache/SlideshowService.h"

#include <QCryptographicHash>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/FreeSpace.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Platform/Environment.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Platform/Storage/SharedComputer.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Ivra.SlideshowPlugin/Cache/DocumentCache.h"

namespace Ivra::SlideshowPlugin {
namespace {

using Platform::Environment::IsSharedComputer;

constexpr Milliseconds quietTime = 5min, quietTimeWhenShared = 5s;
constexpr int daysToKeep = 30;

FilePath cacheRoot() {
  return SharedComputer::UntilBoardCloses(ApplicationData::LocalCacheFolder()) / "slideshowCache";
}

Task<SlideshowService::Imported> importAsync(std::shared_ptr<IIvraFile> document, FilePath folder,
                                             std::optional<int> dpi, std::shared_ptr<quint64> urgency) {
  const auto cache = std::make_shared<DocumentCache>(document, folder, dpi);
  co_return std::make_shared<const std::vector<Slides::Slide>>(co_await cache->GetSlidesAsync(urgency));
}

/// Looks at all of a small one, and at 640 KB of others, as the first page waits for it. Whoever changes a PDF or a
/// deck changes its end.
Task<QString> fingerprintOfAsync(std::shared_ptr<IIvraFile> document, QString name) {
  const auto stream = co_await document->OpenStreamForReadAsync();
  co_return co_await ReadInBackground(stream, [name](QIODevice& content) {
    const qint64 size = content.size(), samples = 32, sample = 4 << 10, edge = size > 2 << 20 ? 256 << 10 : 1 << 20;
    QCryptographicHash hash(QCryptographicHash::Sha1);
    const auto add = [&](qint64 from, qint64 count) {
      content.seek(from);
      hash.addData(content.read(count));
    };
    hash.addData(name.toUtf8());
    add(0, edge);
    for (qint64 i = 1; i <= samples; ++i) add(size * i / (samples + 1), sample);
    add(std::max<qint64>(0, size - edge), edge);
    return QString::fromLatin1(hash.result().toHex()) + '_' + QString::number(size);
  });
}

}  // namespace

/// On a shared computer the pages are gone with their project, and what is still being drawn for it goes soon after.
SlideshowService::SlideshowService() {
  if (const auto session = TryResolve<Sdk::ISessionService>())
    _forgetting = session->ProjectClosed.Subscribe([this] {
      if (IsSharedComputer()) {
        _inUse.clear();
        ++_visit;
      }
      tidyLater();
    });
}

bool SlideshowService::HasRoom() {
  const qint64 needed = IsSharedComputer() ? 128 << 20 : 1 << 30;
  return Disk::FreeSpace(cacheRoot().Parent()).value_or(needed) >= needed;
}

void SlideshowService::tidyLater() {
  _tidying.Start(IsSharedComputer() ? quietTimeWhenShared : quietTime,
                 [this] { Safe::Forget("removeUnusedPages", removeUnusedPagesAsync()); });
}

Task<FilePath> SlideshowService::CacheFolderOfAsync(std::shared_ptr<IIvraFile> document, QString importedAs) {
  const bool isInCloud = std::dynamic_pointer_cast<IIvraCloudFile>(document) != nullptr;  // Its path lasts.
  if (!importedAs.isEmpty() && !isInCloud) co_return cacheRoot() / co_await fingerprintOfAsync(document, importedAs);
  const IvraBasicProperties facts = co_await document->GetBasicPropertiesAsync();
  const QString size = isInCloud ? QString() : '_' + QString::number(facts.Size);  // A cloud tells another one later.
  co_return cacheRoot() / (Framework::Hash(document->Path().ToString()) + size + '_' +
                           QString::number(facts.DateModified.toMSecsSinceEpoch()));
}

Task<SlideshowService::Imported> SlideshowService::ImportSlideshowFileAsync(std::shared_ptr<IIvraFile> document,
                                                                            std::optional<int> dpi, QString importedAs,
                                                                            std::shared_ptr<quint64> urgency) {
  const auto self = shared_from_this();  // The program may end meanwhile.
  const FilePath folder = co_await CacheFolderOfAsync(document, importedAs);
  const Place place{folder, document->Path()};
  if (const Imported known = _inUse[place].lock()) co_return known;
  if (const auto other = _running.find(place); other != _running.end()) co_return co_await other->second;

  const Task<Imported> import = importAsync(document, folder, dpi, urgency);
  _running.emplace(place, import);
  const int visit = _visit;
  const std::exception_ptr failure = co_await FailureOf(import);
  _running.erase(place);
  if (!failure && visit == _visit) _inUse[place] = import.Result();
  tidyLater();
  co_return import.Result();
}

Task<> SlideshowService::removeUnusedPagesAsync() {
  const auto self = shared_from_this();
  std::erase_if(_inUse, [](const auto& each) { return each.second.expired(); });
  std::set<FilePath> inUse;
  for (const auto& [place, slides] : _inUse) inUse.insert(place.first);
  for (const auto& [place, import] : _running) inUse.insert(place.first);
  const auto remove = [inUse, now = Clock::Current().Now()] {
    const int days = IsSharedComputer() || !HasRoom() ? 0 : daysToKeep;
    const qint64 oldest = now.addDays(-days).toMSecsSinceEpoch();
    bool hasRemoved = false;
    if (!Disk::Exists(cacheRoot())) return hasRemoved;
    for (const Disk::Entry& folder : Disk::List(cacheRoot())) {
      Disk::Delete(folder.Path / "source/document");  // Earlier versions left whole documents there.
      if (inUse.contains(folder.Path) || DocumentCache::LastUseOf(folder.Path) >= oldest) continue;
      Disk::Delete(folder.Path);
      hasRemoved = true;
    }
    return hasRemoved;
  };
  const bool hasRemoved = co_await RunInBackground(remove);
  if (IsSharedComputer() && (hasRemoved || !_running.empty())) tidyLater();
}

Task<> SlideshowService::ClearCacheAsync(ItemProgressInfo) {
  _inUse.clear();
  return RunInBackground([root = cacheRoot()] { Disk::Delete(root); });
}

}  // namespace Ivra::SlideshowPlugin
