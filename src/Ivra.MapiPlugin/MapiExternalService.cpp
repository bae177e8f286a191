/*
 * Holds the mail that the helper program fetches, and brings the window back to fullscreen
 * afterwards. `SendMailAsync` stores the mail before it launches the helper, whose requests then
 * reach `HandleRequestAsync`. The return needs the mail to be open and the user to have left and
 * come back, or the time limit to run out.
 */
#include "Ivra.MapiPlugin/MapiExternalService.h"

#include <QGuiApplication>

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/IUIService.h"

namespace Ivra::MapiPlugin {
namespace {

constexpr auto TimeToOpen = 10s;
constexpr auto TimeToSettle = 100ms;  // For the window manager.

}  // namespace

MapiExternalService::MapiExternalService(std::shared_ptr<Sdk::IFullTrustProcessService> helper)
    : _helper(std::move(helper)) {
  connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, &MapiExternalService::onFocusChanged);
}

Task<> MapiExternalService::SendMailAsync(Mail mail, bool leftFullscreen) {
  _mail = std::move(mail);
  _isOpen = _wasAway = false;
  _leftFullscreen |= leftFullscreen;  // The window may not have gone back since the last mail.
  // If no "success" comes within this time, the window goes back anyway.
  if (_leftFullscreen) _patience.Start(TimeToOpen, [this] { returnToFullscreen(); });
  return _helper.lock()->LaunchAsync("MAPI");
}

Task<QString> MapiExternalService::HandleRequestAsync(QString request) {
  if (request == "getMail") co_return PrintJsonText(ToJson(_mail));
  if (request != "success") co_return "bad request";
  _isOpen = true;
  // With the mail open, the user may take as long as they like to write.
  _patience.Stop();
  // The user may have left and returned before this message came. No further change of focus would
  // follow, so the state is checked here.
  onFocusChanged();
  co_return "ok";
}

void MapiExternalService::onFocusChanged() {
  const bool isHere = qGuiApp->focusWindow() != nullptr;
  _wasAway |= !isHere;
  if (_leftFullscreen && _isOpen && _wasAway && isHere) _patience.Start(TimeToSettle, [this] { returnToFullscreen(); });
}

void MapiExternalService::returnToFullscreen() {
  // The exchange clears the flag, so a second call does nothing until another mail leaves
  // fullscreen.
  if (std::exchange(_leftFullscreen, false)) Resolve<IUIService>()->TryEnterFullscreen();
}

void MapiExternalServicePlugin::Initialize(Sdk::ExternalServicePluginInfo& info) {
  info.Name = "MapiExternalService";
  info.Key = "mapi";
  info.Extension = Resolve<MapiExternalService>();
}

}  // namespace Ivra::MapiPlugin
