#pragma once
#include "Ivra.Framework/Imaging/PictureCache.h"
#include "Ivra.Sdk/Documents/ISlideshowFileImporter.h"

namespace Ivra::DocumentConversionPlugin {

class DrawingQueue;
class OfficeConverter;

class SlideshowImporter final : public Sdk::ISlideshowFileImporter {
 public:
  /// In pixels, the longer side of a page unless PDFium draws it: sharp on a large display, and quick to decode.
  static constexpr int PageSize = 2560;
  /// The same for plans, into which people zoom: no view shows more.
  static constexpr int LargestPageSize = Framework::PictureCache::LongestSide;

  SlideshowImporter();

  void Initialize(Sdk::SlideshowIOPluginInfo& info) override;
  /// What is no PDF, and does not come as one from its cloud, is taken for PowerPoint.
  std::shared_ptr<Sdk::IImportSlideshowContext> Open(std::shared_ptr<Framework::IIvraFile> document,
                                                     FilePath workFolder, Sdk::Urgency urgency) override;

 private:
  std::shared_ptr<DrawingQueue> _queue;
  std::shared_ptr<OfficeConverter> _office;
};

}  // namespace Ivra::DocumentConversionPlugin
