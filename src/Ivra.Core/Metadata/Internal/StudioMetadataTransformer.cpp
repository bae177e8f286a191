#include "Ivra.Core/Metadata/Internal/StudioMetadataTransformer.h"

namespace Ivra::Core::StudioMetadataTransformer {

MetadataContainer::Entries Transform(const QString& key, const Json& value) {
  const QString name = key.trimmed().toLower();
  const QString text = TryFromJson<QString>(value).value_or(QString());
  const bool isOn = TryParseBool(text).value_or(false);

  if (((name == "studio.enabled" || name == "studio.use") && isOn) || (name == "use" && text.toLower() == "studio"))
    return {
        {"*.noChromeButtons", true},
        {"*.table.hideCommands", true},
        {"*.video.autoplay", true},
        {"*.noHistory", true},
        {"*.noImported", true},
        {"board.disableTape", true},
        {"studio.chromakey.enabled", false},
    };
  if (name == "studio.chromakey.enabled" && isOn)
    return {
        {"studio.chromakey.basecolor", "#04F404"},
        {"studio.chromakey.contrastcolor", "#C7C7C7"},
        {"*.video.backgroundColor", "#04F404"},
    };
  if (name == "studio.presenter.position" && (text == "left" || text == "right")) return {{"*.menu.position", text}};
  return {};
}

}  // namespace Ivra::Core::StudioMetadataTransformer
