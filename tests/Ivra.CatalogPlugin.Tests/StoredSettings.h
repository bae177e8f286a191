#pragma once
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Support/TileServer.h"

namespace Ivra::Testing {

/// Settings for the services that start after it.
struct StoredSettings {
  explicit StoredSettings(const JsonObject& settings) {
    Framework::Disk::WriteSafely(ApplicationData::LocalCacheFolder() / "settings.json", PrintJson(settings));
  }
};

/// A tile server that the services after it know from their settings.
struct MapServer {
  HttpServer Server;
  TileServer Tiles{Server};
  StoredSettings Settings{
      {{"kova", JsonObject{{"map", JsonObject{{"tiles", Tiles.Address()}, {"attribution", "© Surveyors"}}}}}}};
};

}  // namespace Ivra::Testing
