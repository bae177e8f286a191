#pragma once
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Framework/Services/IUIService.h"

/// Chooses among the background pictures that content brings for screens of different proportions.
namespace Ivra::Core::UI::BackgroundHelper {

/// Width over height of the screen.
double ScreenAspectRatio(const IUIService& ui);

/// The background that was made for a screen of that width over height, or else the plain one.
const BackgroundImageMetadataInfo& GetBestBackgroundInfoOrDefault(double ratio);

/// What `find` gives for the best description; failing that, for the plain one or any other. Else it is empty.
template <class Find>
auto GetBackgroundImage(const Find& find, double ratio) {
  auto image = find(GetBestBackgroundInfoOrDefault(ratio));
  for (const BackgroundImageMetadataInfo& info : DefaultMetadata::Backgrounds)
    if (!image) image = find(info);
  return image;
}

}  // namespace Ivra::Core::UI::BackgroundHelper
