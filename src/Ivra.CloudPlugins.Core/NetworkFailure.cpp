#include "Ivra.CloudPlugins.Core/NetworkFailure.h"

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Cloud::Core {

int StatusOf(const QNetworkReply& reply) { return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(); }

QString TextOfRefusal(int status) { return Res::Format("Cloud.Refused", status); }

std::exception_ptr NetworkFailureOf(QNetworkReply::NetworkError error, int status) {
  const QString name = QVariant::fromValue(error).toString();
  const bool isUnreachable = status == 0 && error < QNetworkReply::ContentAccessDenied;
  if (isUnreachable) return std::make_exception_ptr(OfflineException("The cloud does not answer: " + name));
  if (status >= 300) return std::make_exception_ptr(CloudException(TextOfRefusal(status)));
  return std::make_exception_ptr(CloudException("The transfer failed: " + name));
}

std::exception_ptr NetworkFailureOf(const Platform::TransferOutcome& outcome) {
  const bool isOfDisk = outcome.HttpStatus == 0 && outcome.Error >= QNetworkReply::ContentAccessDenied;
  if (!isOfDisk && (outcome.HttpStatus == 0 || outcome.HttpStatus >= 300))
    return NetworkFailureOf(outcome.Error, outcome.HttpStatus);
  return std::make_exception_ptr(CloudException(outcome.Message));
}

}  // namespace Ivra::Cloud::Core
