#include "Ivra.UI.Editor/Page/EditUniverse.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Analytics/UIAction.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI.Editor.Model/EditorService.h"
#include "Ivra.UI.Editor/Items/NameDialogViewModel.h"
#include "Ivra.UI.Editor/Page/MainViewModel.h"

namespace Ivra::UI::Editor {

Task<> EditUniverseAsync(std::shared_ptr<IUniverseInfo> universe) {
  Resolve<IEditorService>()->EditUniverse(universe);
  Resolve<IUIService>()->NavigateTo<MainViewModel>();
  return CompletedTask();
}

Task<> CreateUniverseAsync(std::shared_ptr<IUniverseSource> source) {
  const auto create = [source](QString name) -> Task<> {
    Logger("NewUniverse")
        .UIAction("Editor.NewUniverse.Ok", {.Properties = {{"Name", name, "New universe"},
                                                           {"Source", source->UId(), NameOf(source->Origin())}}});
    co_await Resolve<IEditorService>()->EditNewUniverseAsync(source, name);
    Resolve<IUIService>()->NavigateTo<MainViewModel>();
  };
  co_await AskNameAsync(
      {.Title = Res::Get("Editor.CreateNewUniverse"),
       .IsValid = [](const QString& name) { return Resolve<IEditorService>()->IsValidUniverseName(name); },
       .Use = create});
}

}  // namespace Ivra::UI::Editor
