#include "Ivra.Slides/Paging/SlideshowCommands.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::Slides {
namespace {

CommandsPosition toCommandsPosition(std::optional<SideBarSide> presenter) {
  if (presenter == SideBarSide::Left) return CommandsPosition::Left;
  return presenter == SideBarSide::Right ? CommandsPosition::Right : CommandsPosition::Auto;
}

}  // namespace

SlideshowCommands::SlideshowCommands(RelayCommand* previous, RelayCommand* next) {
  SetPreviousCommand(previous);
  SetNextCommand(next);
}

void SlideshowCommands::SetInstance(const std::shared_ptr<IWorkspaceItemInstance>& instance,
                                    std::optional<CommandsPosition> position) {
  _instance = instance;
  SetTheme(instance->Theme());
  const auto session = TryResolve<ISessionService>();
  const auto place = [this, position, settings = session ? &session->Settings() : nullptr] {
    const CommandsPosition wanted =
        position.value_or(toCommandsPosition(settings ? settings->PresenterPosition() : std::nullopt));
    SetShowSolidButtons(settings && settings->EnableItemRotation());
    if (wanted > CommandsPosition::Auto && wanted <= CommandsPosition::LeftAndRight)
      SetPosition(wanted);
    else
      SetPosition(ShowSolidButtons() ? CommandsPosition::LeftAndRight : CommandsPosition::Bottom);
  };
  if (session) _settings = session->Settings().ParameterChanged.Subscribe([place](const QString&) { place(); });
  place();
}

void SlideshowCommands::ApplyVisualBehavior(QObject* button) const {
  if (const auto instance = _instance.lock())
    instance->SetVisualBehavior(button, VisualBehavior::Default | VisualBehavior::ScaleWithItem);
}

}  // namespace Ivra::Slides
