#include "Ivra.UI/Activation/Internal/ProtocolAppActivationUriParser.h"

#include "Ivra.Core/IvraUri.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"

namespace Ivra::UI {
namespace {

/// A host is always in lower case.
UriAction actionOf(const QString& host) {
  if (host == "openproject") return UriAction::OpenProject;
  if (host == "openorcreateproject") return UriAction::OpenOrCreateProject;
  if (host == "openuniverse") return UriAction::OpenUniverse;
  if (host == "openoraddsource") return UriAction::OpenOrAddSource;
  return UriAction::Unknown;
}

JsonObject projectDataOf(QString escaped) {
  if (escaped.size() > ProtocolAppActivationUriParser::MaxProjectDataSize) return {};
  const std::optional<Json> data = TryParseJson(Core::IvraUri::UIString(escaped.replace('+', ' ')));
  return data && data->AsObject() ? *data->AsObject() : JsonObject();
}

}  // namespace

ProtocolAppActivationUriParser::ProtocolAppActivationUriParser(const QUrl& uri) : Action(actionOf(uri.host())) {
  auto query = Framework::ParseQueryString(uri);
  const auto read = [&](const char* key) { return Core::IvraUri::UIString(query[key]); };

  const QString target = read("path").isEmpty() ? read("uid") : read("path");
  if (Action == UriAction::OpenProject || Action == UriAction::OpenOrCreateProject) ProjectPath = target;
  if (Action == UriAction::OpenUniverse) UniversePath = target;
  ProjectData = projectDataOf(query["projectData"]);

  Source = {.Path = ProjectPath.isEmpty() ? UniversePath : ProjectPath,
            .ProviderId = read("providerId"),
            .ChannelRelativeUrl = read("channelRelativeUrl"),
            .GroupId = read("groupId"),
            .Category = read("category"),
            .Name = read("name")};
  if (Source.Path.isEmpty()) Source.Path = Source.ChannelRelativeUrl;
  if (Source.Path.isEmpty() && Action == UriAction::OpenOrAddSource) Source.Path = read("path");
}

}  // namespace Ivra::UI
