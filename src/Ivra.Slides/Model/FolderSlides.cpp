#include "Ivra.Slides/Model/FolderSlides.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/DataContainerExtensions.h"
#include "Ivra.Core/Resources/Resource.h"

namespace Ivra::Slides {

Task<SlideshowData> GetFolderDataAsync(std::shared_ptr<Item> folder) {
  const auto poisFile = folder->Metadata().GetFileResource("poisFile");
  if (!poisFile || !poisFile->File()) co_return {};
  co_return FromJson<SlideshowData>(co_await Core::ReadJsonObjectAsync(poisFile->File()));
}

Slide CreateImageSlide(const SlideshowData& folderData, int slideIndex, int imageIndex, const Item& picture) {
  const auto record = std::ranges::find(folderData.Slides, imageIndex, &Sdk::SlideshowSlideData::Index);
  Slide slide = ToModel(record == folderData.Slides.end() ? Sdk::SlideshowSlideData() : *record,
                        SlideImage::OfFile(slideIndex, picture.Resource()->File()));
  slide.Index = slideIndex;
  return slide;
}

}  // namespace Ivra::Slides
