#include "Ivra.Slides/Model/FolderSlides.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/DataContainerExtensions.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Slides {
namespace {

constexpr Logger logger{"SlideshowExtension"};

}  // namespace

Task<SlideshowData> GetFolderDataAsync(std::shared_ptr<Item> folder) {
  const auto poisFile = folder->Metadata().GetFileResource("poisFile");
  if (!poisFile || !poisFile->File()) co_return {};
  try {
    co_return FromJson<SlideshowData>(co_await Core::ReadJsonObjectAsync(poisFile->File()));
  } catch (const JsonException&) {
    logger.Warn("Failed to read " + poisFile->File()->Path().ToString(), std::current_exception());
    throw InvalidDataException(Res::Format("Slideshow.BadPois", poisFile->File()->Name()));
  }
}

Slide CreateImageSlide(const SlideshowData& folderData, int slideIndex, int imageIndex, const Item& picture) {
  const auto record = std::ranges::find(folderData.Slides, imageIndex, &Sdk::SlideshowSlideData::Index);
  Slide slide = ToModel(record == folderData.Slides.end() ? Sdk::SlideshowSlideData() : *record,
                        SlideImage::OfFile(slideIndex, picture.Resource()->File()));
  slide.Index = slideIndex;
  return slide;
}

}  // namespace Ivra::Slides
