#include "Ivra.CloudPlugins.Core/NetworkFailure.h"

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Cloud::Core {
namespace {

constexpr Logger logger{"NetworkFailure"};

}  // namespace

int StatusOf(const QNetworkReply& reply) { return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(); }

QString TextOfRefusal(int status) { return Res::Format("Cloud.Refused", status); }

std::exception_ptr NetworkFailureOf(QNetworkReply::NetworkError error, int status) {
  logger.Info(Format("{0}, status {1}", QVariant::fromValue(error).toString(), status));
  const bool isUnreachable = status == 0 && error < QNetworkReply::ContentAccessDenied;
  if (isUnreachable) return std::make_exception_ptr(OfflineException(Res::Get("Cloud.Unreachable")));
  if (status >= 300) return std::make_exception_ptr(CloudException(TextOfRefusal(status)));
  return std::make_exception_ptr(CloudException(Res::Get("Cloud.Interrupted")));
}

std::exception_ptr NetworkFailureOf(const Platform::TransferOutcome& outcome) {
  const bool isOfDisk = outcome.HttpStatus == 0 && outcome.Error >= QNetworkReply::ContentAccessDenied;
  if (!isOfDisk && (outcome.HttpStatus == 0 || outcome.HttpStatus >= 300))
    return NetworkFailureOf(outcome.Error, outcome.HttpStatus);
  return std::make_exception_ptr(CloudException(outcome.Message));
}

}  // namespace Ivra::Cloud::Core
