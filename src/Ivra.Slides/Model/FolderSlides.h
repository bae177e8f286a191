#pragma once
#include "Ivra.Sdk/Documents/SlideshowData.h"
#include "Ivra.Slides/Model/Slide.h"

namespace Ivra::Core {
class Item;
}

// Slides that are the pictures in a folder. The side file "_pois.json" may add hotspots and text boxes to them.
namespace Ivra::Slides {

/// What the folder's side file "poisFile" says; nothing where it has none.
Task<SlideshowData> GetFolderDataAsync(std::shared_ptr<Core::Item> folder);

/// The slide of one picture. `imageIndex` counts the folder's pictures, and `slideIndex` all slides of the show.
Slide CreateImageSlide(const SlideshowData& folderData, int slideIndex, int imageIndex, const Core::Item& picture);

}  // namespace Ivra::Slides
