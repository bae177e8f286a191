#include "Ivra.Framework/Core/Web/HttpRetry.h"

#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Framework {
namespace {

constexpr int tooManyRequests = 429;
constexpr std::array retryableStatuses{401, 408, tooManyRequests, 500, 503, 504, 511};

std::optional<Milliseconds> waitAskedBy(const QByteArray& retryAfter) {
  bool isNumber = false;
  const uint seconds = retryAfter.trimmed().toUInt(&isNumber);
  if (isNumber) return std::chrono::seconds(seconds);
  const QDateTime date =
      QDateTime::fromString(QString::fromLatin1(retryAfter).replace("GMT", "+0000"), Qt::RFC2822Date);
  if (!date.isValid()) return std::nullopt;
  return std::max(Milliseconds(Clock::Current().Now().msecsTo(date)), 0ms);
}

}  // namespace

QString HttpStatusName(int status) {
  // clang-format off
  static const QHash<int, QString> names{
      {300, "MultipleChoices"}, {301, "MovedPermanently"}, {302, "Found"}, {303, "SeeOther"}, {304, "NotModified"},
      {307, "TemporaryRedirect"}, {308, "PermanentRedirect"}, {400, "BadRequest"}, {401, "Unauthorized"},
      {402, "PaymentRequired"}, {403, "Forbidden"}, {404, "NotFound"}, {405, "MethodNotAllowed"},
      {406, "NotAcceptable"}, {407, "ProxyAuthenticationRequired"}, {408, "RequestTimeout"}, {409, "Conflict"},
      {410, "Gone"}, {411, "LengthRequired"}, {412, "PreconditionFailed"}, {413, "RequestEntityTooLarge"},
      {414, "RequestUriTooLong"}, {415, "UnsupportedMediaType"}, {416, "RequestedRangeNotSatisfiable"},
      {417, "ExpectationFailed"}, {422, "UnprocessableEntity"}, {423, "Locked"}, {424, "FailedDependency"},
      {426, "UpgradeRequired"}, {428, "PreconditionRequired"}, {429, "TooManyRequests"},
      {431, "RequestHeaderFieldsTooLarge"}, {500, "InternalServerError"}, {501, "NotImplemented"},
      {502, "BadGateway"}, {503, "ServiceUnavailable"}, {504, "GatewayTimeout"}, {505, "HttpVersionNotSupported"},
      {507, "InsufficientStorage"}, {511, "NetworkAuthenticationRequired"}};
  // clang-format on
  return names.value(status, QString::number(status));
}

Milliseconds WaitBeforeRetry(const HttpFailure& failure, const RetryPolicy& policy) {
  return waitAskedBy(failure.RetryAfter).value_or(policy.DefaultDelay);
}

Task<bool> HandleErrorAsync(HttpFailure failure, int attempt, RetryPolicy policy, std::optional<Logger> logger,
                            std::stop_token token) {
  const auto tell = [&](const QString& decision) {
    if (logger) logger->Warn(Format("ERROR HTTP {0}, {1}", HttpStatusName(failure.Status), decision));
  };
  if (!Contains(retryableStatuses, failure.Status)) {
    tell("abort.");
    co_return false;
  }
  if (attempt > policy.MaxRetries && failure.Status != tooManyRequests) {
    tell(Format("too much retry (max:{0}), abort.", policy.MaxRetries));
    co_return false;
  }
  const Milliseconds wait = WaitBeforeRetry(failure, policy);
  const double seconds = std::chrono::duration<double>(wait).count();
  tell(
      Format("retry ({0}) after {1} seconds.", attempt, QString::number(seconds, 'f', QLocale::FloatingPointShortest)));
  if (wait > 0ms) co_await Delay(wait, std::move(token));
  co_return true;
}

}  // namespace Ivra::Framework
