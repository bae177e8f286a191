#include "Ivra.UI/Pages/Start/Notifications/WebPopupNotificationViewModel.h"

#include "Ivra.Common/Web/WebEngine.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Interpolate.h"
#include "Ivra.Framework/Core/Web/HttpAnswer.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::UI {
namespace {

using enum NotificationResultStatus;

constexpr Milliseconds Patience = 60s;
/// No real site can have this name.
constexpr auto OriginOfTexts = "http://notification.invalid/";

Task<> sendAnswerAsync(QString data) {
  const QUrl address(Resolve<ISettings>()->Get(Settings::Notifications::AnswerAddress));
  if (!IsWebAddress(address)) throw InvalidOperationException("The settings name no address for answers.");
  QNetworkRequest request(address);
  request.setHeader(QNetworkRequest::ContentTypeHeader, "text/plain; charset=utf-8");
  request.setTransferTimeout(static_cast<int>(Patience.count()));
  const HttpAnswer answer =
      co_await CompleteAsync(Resolve<Framework::HttpClientService>()->Client().post(request, data.toUtf8()), {});
  if (answer.Error != QNetworkReply::NoError) throw Exception(answer.Outcome());
}

}  // namespace

WebPopupNotificationViewModel::WebPopupNotificationViewModel(Core::UI::WebPopupNotificationStep step)
    : _step(std::move(step)) {
  const QUrl address(Framework::Interpolate(_step.Source, [](const QString& name) -> std::optional<QString> {
    if (name.compare("culture", Qt::CaseInsensitive) != 0) return std::nullopt;
    return CurrentLanguage() == "fr" ? "fr" : "en";
  }));
  if (IsWebAddress(address)) {
    SetSource(address);
  } else if (!_step.Content.isEmpty()) {
    SetSource(QUrl(OriginOfTexts));
    SetContent(_step.Content);
  }
  SetColor(_step.Color.alpha() == 0 ? Qt::white : _step.Color);
  SetWebViewSize({_step.Width > 0 ? _step.Width : 800, _step.Height > 0 ? _step.Height : 600});
  SetDisableClose(_step.DisableClose);

  Common::PrepareWebEngine();
  _patience.Start(Source().isEmpty() ? 0ms : Patience, [this] {
    ClassLogger().Warn("No page came for " + _step.Source);
    End(Failed);
  });
}

QString WebPopupNotificationViewModel::Script() const {
  return QString(R"(
    const postData = data => send('PostData', String(data)), close = () => send('Close', ''), getCulture = () => '%1';
    window.KOVA = {postData, PostData: postData, close, Close: close, getCulture, GetCulture: getCulture};)")
      .arg(CurrentLanguage());
}

void WebPopupNotificationViewModel::OnNavigationCompleted() {
  _patience.Stop();
  SetIsLoading(false);
}

void WebPopupNotificationViewModel::OnNavigationFailed(const QString& reason) {
  ClassLogger().UIAction("Notification.Web.NavFailed", {.Properties = {{"WebErrorStatus", reason}}});
  _hasNavigationFailed = true;
  SetIsClosing(true);
}

void WebPopupNotificationViewModel::OnMessage(const QUrl& origin, const QString& name, const QString& data) {
  if (name == "Close") {
    ClassLogger().UIAction("Notification.Web.AutoClose");
    SetIsClosing(true);
  } else if (name == "PostData" && !isOwnSite(origin)) {
    ClassLogger().Warn("Refused an answer from " + origin.toString());
  } else if (name == "PostData" && !_posting) {
    _posting = postDataAsync(data);
  }
}

/// A site that moves the user from http to https stays the same.
bool WebPopupNotificationViewModel::isOwnSite(const QUrl& origin) const {
  QUrl start = Source();
  if (start.scheme() == "http" && start.port(80) == 80 && origin.scheme() == "https") {
    start.setScheme("https");
    start.setPort(443);
  }
  return HaveSameOrigin(origin, start);
}

Task<bool> WebPopupNotificationViewModel::postDataAsync(QString data) {
  const auto self = SharedFrom(this);
  const std::exception_ptr failure = co_await FailureOf(sendAnswerAsync(std::move(data)));
  if (failure)
    ClassLogger().Warn("Failed to post the data", failure);
  else
    ClassLogger().Info("Data posted succesfully");
  if (!_step.AutoClose) SetIsClosing(true);  // With it, the page closes itself.
  co_return !failure;
}

RelayCommand* WebPopupNotificationViewModel::CloseCommand() {
  return GetCheckCommand("Notification.Web.UserClose", [this] { SetIsClosing(true); });
}

void WebPopupNotificationViewModel::OnClosed() { Safe::Forget("end", endAsync()); }

/// A page may close right after its answer: how that fares decides.
Task<> WebPopupNotificationViewModel::endAsync() {
  const auto self = SharedFrom(this);
  if (_posting) co_return End(co_await *_posting ? Completed : Failed);
  End(_hasNavigationFailed ? Failed : _step.RequiresResult ? CanceledByUser : Completed);
}

}  // namespace Ivra::UI
