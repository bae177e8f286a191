#include "Ivra.Core.UI/Services/App/TellMistakes.h"

#include "Ivra.Core.UI/Storage/Universes/UniverseSource.h"
#include "Ivra.Core/Sources/Mistakes.h"
#include "Ivra.Framework/Services/INoticeService.h"

namespace Ivra::Core::UI {

Task<> TellMistakesAsync(std::shared_ptr<Project> project) {
  const auto universe = project->UniverseRootItem();
  const QString mistakes = universe ? co_await MistakesInAsync(universe, project->DamagedFiles()) : QString();
  const auto source = std::dynamic_pointer_cast<LocalUniverseSource>(project->UniverseInfo()->Source());
  if (mistakes.isEmpty() || !source) co_return;
  co_await source->LookAtDiskAsync(project->UniverseInfo());
  if (!source->ReadOnly()) TellNotice(mistakes);
}

}  // namespace Ivra::Core::UI
