#pragma once
#include <QUrl>

#include "Ivra.Framework/Core/Json/Json.h"
#include "Ivra.Sdk/Universes/ICloudUniverseSource.h"

namespace Ivra::UI {

enum class UriAction { OpenProject, OpenOrCreateProject, OpenUniverse, OpenOrAddSource, Unknown };

/// What a link such as "kova://openproject?path=Local//Paris/Trip" says. Any web page may have written it.
struct ProtocolAppActivationUriParser {
  /// In characters, still escaped. Larger data is dropped, as is all that is no JSON object.
  static constexpr qsizetype MaxProjectDataSize = 64 * 1024;

  explicit ProtocolAppActivationUriParser(const QUrl& uri);

  UriAction Action = UriAction::Unknown;
  /// Each is empty unless the action concerns it.
  QString ProjectPath;
  QString UniversePath;
  JsonObject ProjectData;
  /// The source to add where it is not known yet.
  Sdk::UniverseSourceActivationAttributes Source;
};

}  // namespace Ivra::UI
