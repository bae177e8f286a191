#include "Ivra.Core/Actions/MenuAction.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::Core {

void MenuAction::Invoke(ItemInstanceShowSource from) {
  if (!IsEnabled()) return;
  const auto self = SharedFrom(this);
  const auto run = [self, handler = _handler, from]() -> Task<> {
    if (handler)
      co_await handler(from);
    else if (!self->Children.empty())
      self->OpenMenu();
  };
  Safe::Check(run, "Action")
      .OnException([](const SafeCheckExceptionArgs& failure) {
        return IsCancellation(failure.Exception) ? CompletedTask() : failure.ShowMessageAsync();
      })
      .RunAndForget();
}

bool MenuAction::IsActive() const {
  if (const MetadataContainer* metadata = rules()) {
    if (metadata->GetValue("actions.disabled", false)) return false;
    if (!_key.isEmpty() && metadata->GetValue(QString("actions.%1.disabled").arg(_key), false)) return false;
  }
  return !IsActiveOverride || IsActiveOverride();
}

ActionLocation MenuAction::Location() const {
  const MetadataContainer* metadata = rules();
  if (!metadata || _key.isEmpty()) return DefaultLocation;
  return metadata->GetValue(QString("actions.%1.location").arg(_key), DefaultLocation);
}

const MetadataContainer* MenuAction::rules() const {
  const auto instance = Instance();
  return FollowsMetadata && instance ? &instance->Metadata() : nullptr;
}

Subscription MenuAction::Initialize(Sdk::IActionHost& host) {
  const std::shared_ptr<Sdk::IActionHost> lease(&host, [](auto*) {});
  _host = lease;
  return Subscription([lease] {});
}

std::shared_ptr<IWorkspaceItemInstance> MenuAction::Instance() const {
  const auto host = _host.lock();
  return host ? host->Instance() : nullptr;
}

void MenuAction::OpenMenu() {
  if (const auto host = _host.lock()) host->OpenMenu(SharedFrom(this));
}

void MenuAction::GoBackOrCloseMenu() {
  if (const auto host = _host.lock()) host->GoBackOrCloseMenu();
}

void MenuAction::CloseMenu() {
  if (const auto host = _host.lock()) host->CloseMenu();
}

void MenuAction::Cleanup() {
  Listening.Clear();
  _host.reset();
  _handler = {};
  IsActiveOverride = {};
  for (const auto& child : std::exchange(Children, {})) child->Cleanup();
}

}  // namespace Ivra::Core
