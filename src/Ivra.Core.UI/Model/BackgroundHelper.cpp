#include "Ivra.Core.UI/Model/BackgroundHelper.h"

#include "Ivra.Framework/Core/Geometry.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IUIService.h"

namespace Ivra::Core::UI::BackgroundHelper {

double ScreenAspectRatio() { return Framework::GetAspectRatio(Resolve<IUIService>()->ScreenSize()); }

const BackgroundImageMetadataInfo& GetBestBackgroundInfoOrDefault(double ratio) {
  constexpr double tolerance = 0.04;
  for (const BackgroundImageMetadataInfo& info : DefaultMetadata::Backgrounds)
    if (std::abs(ratio - info.Ratio) < tolerance) return info;
  return DefaultMetadata::Background;
}

}  // namespace Ivra::Core::UI::BackgroundHelper
