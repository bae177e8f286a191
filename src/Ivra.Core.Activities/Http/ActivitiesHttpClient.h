#pragma once
#include <QUrl>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"

namespace Ivra::Framework {
class HttpClientService;
}

namespace Ivra::Core::Activities {

/// How long the audience service may take for anything it is asked.
inline constexpr Milliseconds PatienceWithService = 30s;

/// The audience service grants no session.
class SignalRException final : public Exception {
 public:
  using Exception::Exception;
};

/// "00:30:00", with days before and fractions behind: "1.00:30:00.5".
struct JsonTimeSpanTextConverter {
  static std::optional<std::optional<Milliseconds>> Read(const Json& json);
};

/// A session, as the service grants it.
struct NegotiationResponse {
  /// The service's refusal; empty where it grants one.
  QString ErrorMessage;
  /// The hub's address.
  QString ServiceUrl;
  /// Secret.
  QString AccessToken;
  QString SessionName;
  /// The link by which the audience joins.
  QString AppUrl;
  std::optional<QDateTime> TokenExpirationDate;
  std::optional<Milliseconds> SessionDuration;
  QString UserId;

  bool Success() const { return ErrorMessage.isEmpty(); }
  bool HasTokenExpired() const;

  static void Fields(auto& field, auto& self) {
    field("ErrorMessage", self.ErrorMessage);
    field("ServiceUrl", self.ServiceUrl);
    field("AccessToken", self.AccessToken);
    field("SessionName", self.SessionName);
    field("AppUrl", self.AppUrl);
    field("TokenExpirationDate", self.TokenExpirationDate);
    field("SessionDuration", self.SessionDuration, JsonTimeSpanTextConverter{});
    field("UserId", self.UserId);
  }
};

/// Where a session is asked for. The service's own path does not count.
QUrl NegotiateUriOf(QUrl service);

/// What the audience service does over plain HTTP.
class ActivitiesHttpClient final {
 public:
  explicit ActivitiesHttpClient(std::shared_ptr<Framework::HttpClientService> http) : _http(std::move(http)) {}

  /// The answer may be a refusal. Without one, this fails with a `SignalRException`.
  Task<NegotiationResponse> NegotiateAsync(QUrl service, QString sessionName, std::stop_token token) const;
  /// The same for a session that exists, whose token has expired.
  Task<NegotiationResponse> RefreshTokenAsync(QUrl service, QString sessionName, std::stop_token token) const;

  /// Puts a file where the service has said. Tells whether it was taken.
  Task<bool> UploadAsync(QString address, QByteArray content, QString fileName, QString contentType,
                         std::stop_token token) const;

 private:
  static Task<NegotiationResponse> callAsync(std::shared_ptr<Framework::HttpClientService> http, QUrl address,
                                             QString sessionName, std::stop_token token);

  std::shared_ptr<Framework::HttpClientService> _http;
};

}  // namespace Ivra::Core::Activities
