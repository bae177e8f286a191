#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"

#include "Ivra.CloudPlugins.Core/NetworkFailure.h"
#include "Ivra.Framework/Core/Json/JsonText.h"

namespace Ivra::Cloud::Core::MS {
namespace {

std::optional<GraphException> graphFailureOf(const CloudResponse& response) {
  try {
    response.CloudResponse::ThrowOnError();
  } catch (const GraphException& failure) {
    return failure;
  } catch (...) {
  }
  return std::nullopt;
}

}  // namespace

GraphException GraphException::Of(int status, const QByteArray& body) {
  const Json answer = TryParseJson(body).value_or(Json());
  const Json& error = answer["error"];
  const QString code = error["code"].ToText(), message = error["message"].ToText();
  GraphException failure(status, code, message.isEmpty() || message == code ? TextOfRefusal(status) : message);
  // The service nests one inner error in the other, and spells their name in two ways.
  for (const Json* inner = &error["innerError"]; !inner->IsNull(); inner = &(*inner)["innerError"])
    if (const QString reason = (*inner)["code"].ToText(); !reason.isEmpty()) failure.InnerCodes.append(reason);
  if (const JsonObject* members = error.AsObject())
    for (const auto& [name, value] : *members)
      if (name != "code" && name != "message" && name.toLower() != "innererror")
        failure.AdditionalData.Set(name, value);
  return failure;
}

bool MatchGraphError(const CloudResponse& response, const QString& code) {
  const std::optional<GraphException> failure = graphFailureOf(response);
  return failure && failure->Code == code;
}

std::optional<int> GraphStatusCode(const CloudResponse& response) {
  const std::optional<GraphException> failure = graphFailureOf(response);
  return failure && failure->Status > 0 ? std::optional(failure->Status) : std::nullopt;
}

}  // namespace Ivra::Cloud::Core::MS
