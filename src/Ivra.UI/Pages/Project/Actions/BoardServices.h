#pragma once
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Ivra.UI/Controls/Board/Instance/IBoardServices.h"

namespace Ivra::UI {

/// The board's needs, met by the application's services.
class BoardServices final : public IBoardServices {
 public:
  using Dependencies = Needs<ISessionService, ISettings>;
  BoardServices(std::shared_ptr<ISessionService> session, std::shared_ptr<ISettings> settings);

  BoardSettings Settings() const override;
  Task<> CloseItemInstanceAsync(std::shared_ptr<IWorkspaceItemInstance> instance) override;
  void EnsureDefaultActions(IWorkspaceItemInstance& instance, MenuAction& more) override;
  MenuAction::List GetActions(const std::shared_ptr<IWorkspaceItemInstance>& instance) override;

 private:
  std::shared_ptr<ISessionService> _session;
  std::shared_ptr<ISettings> _settings;
  Subscription _following;
};

}  // namespace Ivra::UI
