#pragma once
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.MapiPlugin/Mail.h"
#include "Ivra.Sdk/Services/IExternalAppService.h"

namespace Ivra::MapiPlugin {

/// Answers the helper program, which asks for the mail ("getMail") and tells when it is open ("success").
class MapiExternalService final : public QObject, public Sdk::IExternalServiceExtension {
  Q_OBJECT

 public:
  using Dependencies = Needs<Sdk::IFullTrustProcessService>;
  explicit MapiExternalService(std::shared_ptr<Sdk::IFullTrustProcessService> helper);

  /// Ends when the helper has started. A window that has `leftFullscreen` for the mail goes back when the user does.
  Task<> SendMailAsync(Mail mail, bool leftFullscreen);

  Task<QString> HandleRequestAsync(QString request) override;

 private:
  void onFocusChanged();
  void returnToFullscreen();

  const std::weak_ptr<Sdk::IFullTrustProcessService> _helper;  // That holds this.
  std::optional<Mail> _mail;

  bool _leftFullscreen = false;
  bool _isOpen = false;   // The mail is.
  bool _wasAway = false;  // The user has been in another program since.
  Timer _patience;
};

class MapiExternalServicePlugin final : public Sdk::IExternalServicePlugin {
 public:
  static constexpr auto Id = "Ivra.MapiPlugin.MapiExternalServicePlugin";

  void Initialize(Sdk::ExternalServicePluginInfo& info) override;
};

}  // namespace Ivra::MapiPlugin
