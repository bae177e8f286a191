#pragma once
#include "Ivra.Core.UI/Model/BackgroundHelper.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core/Resources/ResourceService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"

namespace Ivra::Testing {

/// For `Project::Create`: what the container has.
inline Core::UI::ProjectEnvironment LentEnvironment() {
  return {.Resources = Resolve<ResourceService>(),
          .Http = TryResolve<Framework::HttpClientService>(),
          .ScreenAspectRatio = Core::UI::BackgroundHelper::ScreenAspectRatio(*Resolve<IUIService>())};
}

}  // namespace Ivra::Testing
