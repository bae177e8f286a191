#include "Ivra.SlideshowPlugin/Cache/DocumentCache.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::SlideshowPlugin {
namespace {

constexpr Logger logger{"ImportSlideshowFileAction"};
constexpr Milliseconds longestReading = 30s;
constexpr auto dataFileName = "meta.json";
/// In pixels: enough for a document that has just come to a board.
constexpr int sketchSize = 1024;

/// Without slides where there is nothing to rely on.
SlideshowData loadData(const FilePath& file, const QString& documentName) {
  if (!Disk::Exists(file)) return {};
  try {
    SlideshowData data = FromJson<SlideshowData>(ParseJsonObject(Disk::ReadAll(file)));
    if (data.Slides.empty())
      logger.Warn("Found data does not contain any slide: try to import file '" + documentName + "' again.");
    return data;
  } catch (const Exception&) {
    logger.Warn("The cached pages of '" + documentName + "' are damaged, and are read again.",
                std::current_exception());
    return {};
  }
}

void storeData(const FilePath& file, const SlideshowData& data) {
  Disk::CreateFolder(file.Parent());
  Disk::WriteSafely(file, PrintJson(ToJson(data)));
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
  Disk::Delete(path);
  Disk::WriteNew(path, [&](Disk::OpenFile& file) { file.Append(jpeg); });
}

}  // namespace

DocumentCache::DocumentCache(std::shared_ptr<IIvraFile> document, FilePath folder, std::optional<int> dpi)
    : _document(document),
      _folder(std::move(folder)),
      _dpi(dpi),
      _import(Resolve<Sdk::ISlideshowFileImporter>()->Open(document, _folder)) {}

Task<std::vector<Slides::Slide>> DocumentCache::GetSlidesAsync() {
  const auto self = shared_from_this();
  // Whoever wants slides wants the first picture, which need not wait for the reading of a thousand other pages.
  const auto first = imageOf(0);
  Safe::Forget(first->HurryAsync());

  const SlideshowData data = co_await readAsync();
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

Task<SlideshowData> DocumentCache::readAsync() {
  const FilePath file = _folder / dataFileName;
  SlideshowData data = co_await RunInBackground([file, name = _document->Name()] { return loadData(file, name); });
  if (!data.Slides.empty()) co_return data;
  if (const auto inCloud = std::dynamic_pointer_cast<IIvraCloudFile>(_document))
    co_await inCloud->EnsureLocallyCompleteAsync();  // A slow line is no slow document.
  data = co_await WithTimeout(_import->ReadAsync(), longestReading, Res::Get("Slideshow.TooSlow"));
  Safe::Check([file, data] { storeData(file, data); }, dataFileName).RunInBackgroundAndForget();
  co_return data;
}

std::shared_ptr<Slides::SlideImage> DocumentCache::imageOf(int index) {
  const auto self = shared_from_this();
  Slides::SlideImage::Sketcher sketcher;
  if (index == 0) sketcher = std::bind_front(&DocumentCache::sketchFirstAsync, self);
  return std::make_shared<Slides::SlideImage>(index, std::bind_front(&DocumentCache::renderImageAsync, self, index),
                                              sketcher);
}

Task<QImage> DocumentCache::sketchFirstAsync(Sdk::Urgency urgency) {
  const auto self = shared_from_this();
  if (co_await RunInBackground([file = pictureFile(0)] { return isWholeJpeg(file); })) co_return QImage();
  co_return co_await _import->SketchSlideAsync(0, sketchSize, urgency);
}

Task<std::shared_ptr<ImageInfo>> DocumentCache::renderImageAsync(int index, Sdk::Urgency urgency) {
  const auto self = shared_from_this();
  const FilePath file = pictureFile(index);
  if (!co_await RunInBackground([file] { return isWholeJpeg(file); })) {
    const QByteArray jpeg = co_await _import->RenderSlideAsJpgAsync(index, _dpi, urgency);
    co_await RunInBackground([file, jpeg] { storeJpeg(file, jpeg); });
  }
  _drawn.insert(index);
  releaseImportIfDone();
  co_return ImageInfo::Of(FileAt(file));
}

void DocumentCache::releaseImportIfDone() {
  if (_drawn.size() == _pageCount) Safe::Forget(_import->OnFullyPreparedAsync());
}

}  // namespace Ivra::SlideshowPlugin
