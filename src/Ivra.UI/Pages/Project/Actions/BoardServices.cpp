#include "Ivra.UI/Pages/Project/Actions/BoardServices.h"

#include "Ivra.Core.UI/Services/App/AppService.h"
#include "Ivra.Core.UI/Services/Plugins/ItemActionsService.h"
#include "Ivra.UI/Pages/Project/Actions/DefaultActions.h"

namespace Ivra::UI {
namespace {

std::optional<Core::ItemMenuPosition> menuPositionOf(std::optional<SideBarSide> presenter) {
  if (presenter == SideBarSide::Left) return Core::ItemMenuPosition::Left;
  if (presenter == SideBarSide::Right) return Core::ItemMenuPosition::Right;
  return std::nullopt;
}

}  // namespace

BoardServices::BoardServices(std::shared_ptr<ISessionService> session, std::shared_ptr<ISettings> settings)
    : _session(std::move(session)),
      _settings(std::move(settings)),
      _following(_session->Settings().ParameterChanged.Subscribe([this](const QString&) { SettingsChanged.Raise(); })) {
}

BoardSettings BoardServices::Settings() const {
  namespace Manipulation = Settings::Workspace::Manipulation;
  const ISessionSettings& session = _session->Settings();
  return {.EnableItemRotation = session.EnableItemRotation(),
          .EnableTape = session.EnableTape(),
          .PresenterPosition = menuPositionOf(session.PresenterPosition()),
          .DisablePen = _settings->Get(Settings::Workspace::DisablePen),
          .Manipulation = {.Deadzone = static_cast<double>(_settings->Get(Manipulation::Deadzone)),
                           .TapDuration = Milliseconds(_settings->Get(Manipulation::TapDuration)),
                           .TapDeadzone = static_cast<double>(_settings->Get(Manipulation::TapDeadzone))}};
}

Task<> BoardServices::CloseItemInstanceAsync(std::shared_ptr<IWorkspaceItemInstance> instance) {
  return Resolve<AppService>()->CloseItemInstanceAsync(std::move(instance));
}

void BoardServices::EnsureDefaultActions(IWorkspaceItemInstance& instance, MenuAction& more) {
  UI::EnsureDefaultActions(instance, more);
}

MenuAction::List BoardServices::GetActions(const std::shared_ptr<IWorkspaceItemInstance>& instance) {
  return Resolve<ItemActionsService>()->GetActions(instance);
}

}  // namespace Ivra::UI
