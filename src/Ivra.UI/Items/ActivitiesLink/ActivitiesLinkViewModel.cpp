/*
 * Keeps the card in step with the session. At the start and at each change of state it derives the
 * address, its readable form and the QR code from the session's link, or asks the card to close
 * when no created session with a link is there.
 */
#include "Ivra.UI/Items/ActivitiesLink/ActivitiesLinkViewModel.h"

#include <QClipboard>
#include <QGuiApplication>

#include "Ivra.Framework/Core/Async/HomeThread.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.UI/Items/ActivitiesLink/SessionLink.h"

namespace Ivra::UI::Items {

void ActivitiesLinkViewModel::OnInitialize() {
  if (const auto activities = TryResolve<Sdk::IActivitiesService>()) _session = activities->Session();
  if (_session) Listening += _session->StateChanged.Subscribe([this](const auto&...) { followSession(); });
  followSession();
}

void ActivitiesLinkViewModel::followSession() {
  const QString link = _session ? _session->PublicUri() : QString();
  // A missing session gives an empty link, so the first test also keeps the second from reaching a
  // null session.
  if (link.isEmpty() || _session->State() != Sdk::SessionState::Created) {
    // Later: the board may be in the middle of showing the card.
    if (!Instance().RenderOnly()) PostHome([instance = SharedInstance()] { instance->RequestClose(); });
    return;
  }
  SetSessionUri(SessionUriOf(link));
  SetFriendlySessionUri(FriendlyUri(SessionUri()));
  const auto project = Instance().Project();
  const QColor dark = (project ? project->Theme() : Theme()).DarkColor;
  // Comes last, so that both texts are already set when a link is too long to encode.
  Safe::Run("generateQrCode", [&] { SetQrCode(PictureSource(QrCodeOf(link, dark))); });
}

RelayCommand* ActivitiesLinkViewModel::CopySessionUriCommand() {
  const auto copy = [this] {
    QGuiApplication::clipboard()->setText(SessionUri().toString(QUrl::FullyEncoded));
    SetIsCopied(true);
    _copied.Start(2s, [this] { SetIsCopied(false); });
  };
  return GetCheckCommand("activity.dashboard.copyLink", copy,
                         {.CanExecute = [this] { return !SessionUri().isEmpty(); }});
}

}  // namespace Ivra::UI::Items
