#include "Ivra.Core.UI/Storage/Transfers/Internal/WebErrorStatus.h"

#include "Ivra.Framework/Core/Web/HttpRetry.h"

namespace Ivra::Core::UI::WebErrorStatus {

int Of(const Platform::TransferOutcome& failed) {
  if (const int status = failed.HttpStatus; failed.IsRefusal()) {
    const bool isKnown = Framework::HttpStatusName(status) != QString::number(status);
    return isKnown ? status : status < 500 ? UnexpectedClientError : UnexpectedServerError;
  }
  // clang-format off
  switch (failed.Error) {
    case QNetworkReply::ConnectionRefusedError:
    case QNetworkReply::UnknownNetworkError:          return ServerUnreachable;
    case QNetworkReply::TimeoutError:                 return Timeout;
    case QNetworkReply::TemporaryNetworkFailureError:
    case QNetworkReply::NetworkSessionFailedError:    return ConnectionAborted;
    case QNetworkReply::RemoteHostClosedError:        return ConnectionReset;
    case QNetworkReply::HostNotFoundError:            return HostNameNotResolved;
    case QNetworkReply::ProtocolFailure:              return UnexpectedServerError;
    default:                                          return Unknown;
  }
  // clang-format on
}

QString NameOf(int status) {
  static const QHash<int, QString> names{
      {Unknown, "Unknown"},
      {ServerUnreachable, "ServerUnreachable"},
      {Timeout, "Timeout"},
      {ConnectionAborted, "ConnectionAborted"},
      {ConnectionReset, "ConnectionReset"},
      {HostNameNotResolved, "HostNameNotResolved"},
      {OperationCanceled, "OperationCanceled"},
      {UnexpectedRedirection, "UnexpectedRedirection"},
      {UnexpectedClientError, "UnexpectedClientError"},
      {UnexpectedServerError, "UnexpectedServerError"},
  };
  return names.value(status, Framework::HttpStatusName(status));
}

bool IsWorthRetrying(int status) {
  if (status < 100) return status != Unknown && status != OperationCanceled;
  return status == Forbidden || status == 408 || status == 500 || status == 503;
}

}  // namespace Ivra::Core::UI::WebErrorStatus
