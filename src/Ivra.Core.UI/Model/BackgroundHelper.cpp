#include "Ivra.Core.UI/Model/BackgroundHelper.h"

#include "Ivra.Framework/Core/Geometry.h"

namespace Ivra::Core::UI::BackgroundHelper {

double ScreenAspectRatio(const IUIService& ui) { return Framework::GetAspectRatio(ui.ScreenSize()); }

const BackgroundImageMetadataInfo& GetBestBackgroundInfoOrDefault(double ratio) {
  constexpr double tolerance = 0.04;
  for (const BackgroundImageMetadataInfo& info : DefaultMetadata::Backgrounds)
    if (std::abs(ratio - info.Ratio) < tolerance) return info;
  return DefaultMetadata::Background;
}

}  // namespace Ivra::Core::UI::BackgroundHelper
