#pragma once
#include "Ivra.BasePlugin/Common/LiveViewModel.h"
#include "Ivra.BasePlugin/Miracast/MiracastService.h"

namespace Ivra::BasePlugin {

/// Shows one transmitter, and remembers it in the instance's data, so that it returns to the same item.
class MiracastViewModel : public Ivra::BasePlugin::LiveViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  /// A transmitter waits for an answer.
  IVRA_READONLY_PROPERTY(bool, IsConnecting, isConnecting, false)

 public:
  Q_INVOKABLE void Accept();
  Q_INVOKABLE void Reject();

 private:
  void Start() override;
  void Stop() override;

  void onSessionChanged();
  void remember(const Platform::CastTransmitter& transmitter);
  Platform::CastTransmitter remembered() const;
  QString messageFor(const MiracastSession* session) const;

  std::shared_ptr<MiracastService> _service;
  std::shared_ptr<MiracastSessionInstance> _place;
  std::weak_ptr<Core::MenuAction> _infoAction;
  Subscription _showing;
};

}  // namespace Ivra::BasePlugin
