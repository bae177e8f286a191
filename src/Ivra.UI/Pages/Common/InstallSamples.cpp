#include "Ivra.UI/Pages/Common/InstallSamples.h"

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI {

Task<> InstallSamplesAsync() {
  co_await Resolve<ITaskService>()->CheckWithLoadingAsync(
      [](UIProgress progress) { return Resolve<AppService>()->InstallSampleUniversesAsync(std::move(progress)); },
      Res::Get("Start.SourceViewModel.InstallSamples"));
}

}  // namespace Ivra::UI
