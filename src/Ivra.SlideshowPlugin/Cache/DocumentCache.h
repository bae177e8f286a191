#pragma once
#include <set>

#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Slides/Model/Slide.h"

namespace Ivra::SlideshowPlugin {

/// What is kept of one document, so that it is read and drawn only once: "meta.json", and "0.jpg", "1.jpg"…
/// Only what is whole is kept, and whatever is found damaged, or was drawn by an earlier version, is made anew.
class DocumentCache : public std::enable_shared_from_this<DocumentCache> {
 public:
  DocumentCache(std::shared_ptr<IIvraFile> document, FilePath folder, std::optional<int> dpi);

  /// Their pictures keep this object, and are drawn when they are asked for. The first is drawn at once: ahead of
  /// others if somebody waits to see it, which may come true meanwhile.
  Task<std::vector<Slides::Slide>> GetSlidesAsync(std::shared_ptr<quint64> urgency);

  /// In milliseconds since 1970. For the pool.
  static qint64 LastUseOf(const FilePath& folder);

 private:
  /// The one that is in use, or a new one. `urgency` is that of the page which needs it.
  std::shared_ptr<Sdk::IImportSlideshowContext> openImport(Sdk::Urgency urgency);
  Task<SlideshowData> readAsync(Sdk::Urgency urgency);
  std::shared_ptr<Slides::SlideImage> imageOf(int index,
                                              std::shared_ptr<quint64> urgency = std::make_shared<quint64>(0));
  Task<QImage> sketchFirstAsync(Sdk::Urgency urgency);
  Task<std::shared_ptr<ImageInfo>> renderImageAsync(int index, Sdk::Urgency urgency);
  FilePath pictureFile(int index) const { return _folder / QString("%1.jpg").arg(index); }
  Task<> drawAsync(int index, Sdk::Urgency urgency);
  void releaseImportIfDone();

  const std::shared_ptr<IIvraFile> _document;
  FilePath _folder;
  std::optional<int> _dpi;
  /// Goes, with all that it has copied, once nobody reads or draws.
  std::weak_ptr<Sdk::IImportSlideshowContext> _import;
  /// Between the sketch of the first page and its picture, and after a failure, which all pages may share.
  std::shared_ptr<Sdk::IImportSlideshowContext> _kept;
  AsyncLazy<SlideshowData> _stored;
  std::optional<size_t> _pageCount;
  std::set<int> _drawn;
};

}  // namespace Ivra::SlideshowPlugin
