#pragma once
#include "Ivra.Core/Metadata/DefaultMetadata.h"

/// Chooses among the background pictures that content brings for screens of different proportions.
namespace Ivra::Core::UI::BackgroundHelper {

/// Width by height.
double ScreenAspectRatio();

/// The one made for that ratio, or else the plain one.
const BackgroundImageMetadataInfo& GetBestBackgroundInfoOrDefault(double ratio = ScreenAspectRatio());

/// What `find` gives for the best description; failing that, for the plain one or any other. Else it is empty.
template <class Find>
auto GetBackgroundImage(const Find& find, double ratio = ScreenAspectRatio()) {
  auto image = find(GetBestBackgroundInfoOrDefault(ratio));
  for (const BackgroundImageMetadataInfo& info : DefaultMetadata::Backgrounds)
    if (!image) image = find(info);
  return image;
}

}  // namespace Ivra::Core::UI::BackgroundHelper
