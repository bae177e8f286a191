#include "Ivra.BasePlugin/Miracast/MiracastViewModel.h"

#include "Ivra.BasePlugin/Common/AboutAction.h"
#include "Ivra.BasePlugin/Miracast/MiracastPlugin.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {
namespace {

constexpr auto nameKey = "miracast.transmitter.name", macAddressKey = "miracast.transmitter.macAddress";

}  // namespace

void MiracastViewModel::Start() {
  _service = Resolve<MiracastService>();
  _place = _service->GetSession(remembered().MacAddress);
  _place->ItemInstanceId = Instance().Id();

  _infoAction = EnsureAboutAction(Instance(), "miracast.showInfo", Res::Get("Miracast.Menu.SessionInfo"), [this] {
    ShowPanel({{.Icon = MiracastExtension::Icon, .Text = remembered().Name},
               {.Icon = "wifi", .Text = remembered().MacAddress}});
  });
  Listening += Bar()->RegisterPropertyChanged(&Media::ControlBarViewModel::isMutedChanged, [this] {
    if (_place->Session) _place->Session->SetMuted(Bar()->IsMuted());
  });
  Listening += _place->SessionChanged.Subscribe([this] { onSessionChanged(); });
  onSessionChanged();
}

void MiracastViewModel::Stop() {
  _showing = {};
  _service->Release(_place);
}

void MiracastViewModel::Accept() {
  if (const auto session = _place->Session) session->Accept();
}

void MiracastViewModel::Reject() {
  if (const auto session = _place->Session) session->Reject();
}

void MiracastViewModel::onSessionChanged() {
  const auto session = _place->Session;
  const bool isCasting = session && session->State() == SessionState::Casting;
  if (session) remember(session->Transmitter());
  _showing =
      isCasting ? session->FrameArrived.Subscribe([this](const QImage& frame) { ShowFrame(frame); }) : Subscription();
  if (!isCasting) Frames()->Show({});

  SetIsStarting(isCasting);
  SetIsConnecting(session && session->State() == SessionState::Connecting);
  SetIsError(session && (session->State() == SessionState::Error || !session->Failure().isEmpty()));
  SetStatusMessage(messageFor(session.get()));
  Bar()->SetHasAudio(isCasting);
  Bar()->SetIsMuted(session && session->IsMuted());
  if (const auto action = _infoAction.lock()) action->SetIsVisible(isCasting);
}

void MiracastViewModel::remember(const Platform::CastTransmitter& transmitter) {
  if (!transmitter.Name.isEmpty()) Instance().Data().ChangeValue(nameKey, transmitter.Name);
  if (!transmitter.MacAddress.isEmpty()) Instance().Data().ChangeValue(macAddressKey, transmitter.MacAddress);
}

Platform::CastTransmitter MiracastViewModel::remembered() const {
  return {Instance().Data().GetValue(nameKey, ""), Instance().Data().GetValue(macAddressKey, "")};
}

QString MiracastViewModel::messageFor(const MiracastSession* session) const {
  if (!_service->IsInitialized()) return Res::Get("Miracast.Status.Unavailable");
  if (session && !session->Failure().isEmpty()) return session->Failure();
  const QString name = remembered().Name;
  switch (session ? session->State() : SessionState::None) {
    case SessionState::Connecting:
      return Res::Format("Miracast.Status.Connecting", name);
    case SessionState::Connected:
      return Res::Format("Miracast.Status.Connected", name);
    case SessionState::Casting:
      return {};
    case SessionState::Error:
      return "Error";
    case SessionState::None:
    case SessionState::Listening:
      break;
  }
  return name.isEmpty() ? Res::Format("Miracast.Status.Listening", _service->FriendlyName())
                        : Res::Format("Miracast.Status.NoSessionFormat", name);
}

}  // namespace Ivra::BasePlugin
