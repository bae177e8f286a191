#pragma once
#include "Ivra.CloudPlugins.Core/CloudResult.h"
#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::Cloud::Core::MS {

/// An answer by which the service refuses, or that nobody can read.
class GraphException : public CloudException {
 public:
  GraphException(int status, QString code, const QString& message)
      : CloudException(message), Status(status), Code(std::move(code)) {}

  /// What an answer with that status says of its failure.
  static GraphException Of(int status, const QByteArray& body);

  int Status = 0;  ///< Of HTTP; 0 where the answer was a success, but made no sense.
  QString Code;
  QStringList InnerCodes;
  JsonObject AdditionalData;  ///< Whatever else the service says of the error.
};

namespace GraphExceptionErrorCodes {
inline constexpr auto ItemNotFound = "itemNotFound";
inline constexpr auto AccessDenied = "accessDenied";
inline constexpr auto ResyncRequired = "resyncRequired";
inline constexpr auto SyncStateNotFound = "syncStateNotFound";
}  // namespace GraphExceptionErrorCodes

// Neither fails; for a success, and for a failure that is not the service's, the answers are false and nothing.

/// Inner codes do not count.
bool MatchGraphError(const CloudResponse& response, const QString& code);
std::optional<int> GraphStatusCode(const CloudResponse& response);

}  // namespace Ivra::Cloud::Core::MS

namespace Ivra {
using Cloud::Core::MS::GraphException;
}
