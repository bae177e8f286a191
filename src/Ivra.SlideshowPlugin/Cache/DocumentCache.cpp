#include "Ivra.SlideshowPlugin/Cache/DocumentCache.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::SlideshowPlugin {
namespace {

constexpr Logger logger{"ImportSlideshowFileAction"};
constexpr Milliseconds longestReading = 30s;
constexpr auto dataFileName = "meta.json";
/// Raise it whenever documents are read or drawn differently: what was stored before is then made anew.
constexpr int drawingVersion = 3;
/// In pixels: enough for a document that has just come to a board.
constexpr int sketchSize = 1024;

struct StoredDocument : SlideshowData {
  int DrawingVersion = 0;

  static void Fields(auto& field, auto& self) {
    field("DrawingVersion", self.DrawingVersion);
    SlideshowData::Fields(field, self);
  }
};

/// Without slides where there is nothing to rely on: then the folder goes too.
SlideshowData loadData(const FilePath& folder, const QString& documentName, qint64 now) {
  const FilePath file = folder / dataFileName;
  try {
    StoredDocument stored;
    if (Disk::Exists(file)) stored = FromJson<StoredDocument>(ParseJsonObject(Disk::ReadAll(file)));
    if (stored.DrawingVersion >= drawingVersion && !stored.Slides.empty()) {
      Disk::OpenFile(file, Disk::OpenFile::Mode::Update).SetModified(now);  // Reading leaves no trace of its own.
      return stored;
    }
  } catch (const Exception&) {
    logger.Warn("The cached pages of '" + documentName + "' are damaged, and are read again.",
                std::current_exception());
  }
  Disk::Delete(folder);
  return {};
}

void storeData(const FilePath& file, const SlideshowData& data) {
  Disk::CreateFolder(file.Parent());
  Disk::WriteSafely(file, PrintJson(ToJson(StoredDocument{data, drawingVersion})));
}

/// By its first and last marks. Pictures are not flushed, so a power cut may have left a part of one.
bool isWholeJpeg(const FilePath& path) {
  const std::optional<Disk::Entry> entry = Disk::Stat(path);
  if (!entry || entry->IsFolder || entry->Size < 4) return false;
  const Disk::OpenFile file(path, Disk::OpenFile::Mode::Read);
  return file.ReadAt(0, 2) == "\xFF\xD8" && file.ReadAt(entry->Size - 2, 2) == "\xFF\xD9";
}

void storeJpeg(const FilePath& path, const QByteArray& jpeg) {
  Disk::CreateFolder(path.Parent());
  if (Disk::Exists(path) && !isWholeJpeg(path)) Disk::Delete(path);
  Disk::WriteNew(path, [&](Disk::OpenFile& file) { file.Append(jpeg); });
}

}  // namespace

DocumentCache::DocumentCache(std::shared_ptr<IIvraFile> document, FilePath folder, std::optional<int> dpi)
    : _document(document), _folder(std::move(folder)), _dpi(dpi), _stored([this] {
        const qint64 now = Clock::Current().Now().toMSecsSinceEpoch();
        return RunInBackground(
            [folder = _folder, name = _document->Name(), now] { return loadData(folder, name, now); });
      }) {}

std::shared_ptr<Sdk::IImportSlideshowContext> DocumentCache::openImport(Sdk::Urgency urgency) {
  auto import = _import.lock();
  if (!import) _import = import = Resolve<Sdk::ISlideshowFileImporter>()->Open(_document, _folder, std::move(urgency));
  return import;
}

Task<std::vector<Slides::Slide>> DocumentCache::GetSlidesAsync(std::shared_ptr<quint64> urgency) {
  const auto self = shared_from_this();
  // Whoever wants slides wants the first picture, which need not wait for the reading of a thousand other pages.
  const auto first = imageOf(0, urgency);
  Safe::Forget(*urgency > 0 ? first->HurryAsync() : first->EnsureInitializedAsync());

  const SlideshowData data = co_await readAsync(urgency);
  std::vector<Slides::Slide> slides;
  for (const Sdk::SlideshowSlideData& record : data.Slides) {
    const int index = static_cast<int>(slides.size());
    slides.push_back(Slides::ToModel(record, index == 0 ? first : imageOf(index)));
    slides.back().Index = index;
  }
  _pageCount = slides.size();
  releaseImportIfDone();
  co_return slides;
}

Task<SlideshowData> DocumentCache::readAsync(Sdk::Urgency urgency) {
  SlideshowData data = co_await _stored.GetAsync();
  if (!data.Slides.empty()) co_return data;
  const auto import = openImport(std::move(urgency));
  co_await import->FetchAsync();  // A slow line is no slow document.
  data = co_await WithTimeout(import->ReadAsync(), longestReading, Res::Get("Slideshow.TooSlow"));
  Safe::Check([file = _folder / dataFileName, data] { storeData(file, data); }, dataFileName)
      .RunInBackgroundAndForget();
  co_return data;
}

std::shared_ptr<Slides::SlideImage> DocumentCache::imageOf(int index, std::shared_ptr<quint64> urgency) {
  const auto self = shared_from_this();
  Slides::SlideImage::Sketcher sketcher;
  if (index == 0) sketcher = std::bind_front(&DocumentCache::sketchFirstAsync, self);
  return std::make_shared<Slides::SlideImage>(
      index, std::bind_front(&DocumentCache::renderImageAsync, self, index), sketcher,
      [self] { self->_import.reset(); }, std::move(urgency));
}

Task<QImage> DocumentCache::sketchFirstAsync(Sdk::Urgency urgency) {
  const auto self = shared_from_this();
  const auto import = _kept = openImport(urgency);
  co_await _stored.GetAsync();  // It may delete the folder.
  if (co_await RunInBackground([file = pictureFile(0)] { return isWholeJpeg(file); })) co_return QImage();
  co_return co_await import->SketchSlideAsync(0, sketchSize, urgency);
}

Task<std::shared_ptr<ImageInfo>> DocumentCache::renderImageAsync(int index, Sdk::Urgency urgency) {
  const auto self = shared_from_this();
  const FilePath file = pictureFile(index);
  const auto isThere = [file] { return isWholeJpeg(file); };
  co_await _stored.GetAsync();  // It may delete the folder.
  if (!co_await RunInBackground(isThere)) {
    const std::exception_ptr failure = co_await FailureOf(drawAsync(index, urgency));
    // The same document of a project that is just closing may have been quicker.
    if (failure && !co_await RunInBackground(isThere)) std::rethrow_exception(failure);
  }
  _kept.reset();
  _drawn.insert(index);
  releaseImportIfDone();
  co_return ImageInfo::Of(FileAt(file));
}

Task<> DocumentCache::drawAsync(int index, Sdk::Urgency urgency) {
  const auto import = _kept = openImport(urgency);
  const QByteArray jpeg = co_await import->RenderSlideAsJpgAsync(index, _dpi, urgency);
  co_await RunInBackground([file = pictureFile(index), jpeg] { storeJpeg(file, jpeg); });
}

void DocumentCache::releaseImportIfDone() {
  if (_drawn.size() == _pageCount) Safe::Forget(openImport({})->OnFullyPreparedAsync());
}

qint64 DocumentCache::LastUseOf(const FilePath& folder) {
  const auto data = Disk::Stat(folder / dataFileName), any = Disk::Stat(folder);
  return data ? data->ModifiedMs : any ? any->ModifiedMs : 0;
}

}  // namespace Ivra::SlideshowPlugin
