/*
 * Holds what the card of a session link shows: the address, its readable text, the QR code and a
 * passing mark after copying. Initialisation looks up the session, and followSession derives the
 * first three from it.
 */
#pragma once
#include <QUrl>

#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Sdk/Activities/IActivitiesService.h"

namespace Ivra::UI::Items {

class ActivitiesLinkViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  /// Empty where the session's link is none.
  IVRA_READONLY_PROPERTY(QUrl, SessionUri, sessionUri)
  IVRA_READONLY_PROPERTY(QString, FriendlySessionUri, friendlySessionUri, "-")
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, QrCode, qrCode)
  /// For a moment after copying.
  IVRA_READONLY_PROPERTY(bool, IsCopied, isCopied, false)
  IVRA_COMMAND(CopySessionUriCommand, copySessionUriCommand)

 private:
  void OnInitialize() override;
  void followSession();

  // Null without an activities service, which followSession treats like a session that has no
  // link.
  std::shared_ptr<Sdk::IActivitySession> _session;
  Timer _copied;
};

}  // namespace Ivra::UI::Items
