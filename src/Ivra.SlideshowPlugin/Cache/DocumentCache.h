#pragma once
#include <set>

#include "Ivra.Slides/Model/Slide.h"

namespace Ivra::SlideshowPlugin {

/// What is kept of one document, so that it is read and drawn only once: "meta.json", and "0.jpg", "1.jpg"…
/// Only what is whole is kept, and whatever is found damaged is made anew.
class DocumentCache : public std::enable_shared_from_this<DocumentCache> {
 public:
  DocumentCache(std::shared_ptr<IIvraFile> document, FilePath folder, std::optional<int> dpi);

  /// Their pictures keep this object, and are drawn when they are asked for.
  Task<std::vector<Slides::Slide>> GetSlidesAsync();

 private:
  Task<SlideshowData> readAsync();
  std::shared_ptr<Slides::SlideImage> imageOf(int index);
  Task<QImage> sketchFirstAsync(Sdk::Urgency urgency);
  Task<std::shared_ptr<ImageInfo>> renderImageAsync(int index, Sdk::Urgency urgency);
  FilePath pictureFile(int index) const { return _folder / QString("%1.jpg").arg(index); }
  void releaseImportIfDone();

  const std::shared_ptr<IIvraFile> _document;
  FilePath _folder;
  std::optional<int> _dpi;
  std::shared_ptr<Sdk::IImportSlideshowContext> _import;
  std::optional<size_t> _pageCount;
  std::set<int> _drawn;
};

}  // namespace Ivra::SlideshowPlugin
