#include "Ivra.UI/Pages/Common/RemoveSource.h"

#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Core.UI/Storage/AppStorageService.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI {

Task<> RemoveSourceAsync(std::shared_ptr<IUniverseSource> source) {
  if (co_await ResultOr(AppStorageService::HasLocalProjectsAsync(source), false)) {
    const Question question{
        .Title = source->Name(), .Text = Res::Get("Source.HasLocalProjects"), .Primary = Res::Get("Source.Remove")};
    if (co_await Resolve<IDialogService>()->AskAsync(question) != DialogResult::Primary) co_return;
  }
  Resolve<UniverseService>()->RemoveSource(source);
}

}  // namespace Ivra::UI
