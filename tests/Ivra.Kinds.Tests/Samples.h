#pragma once
#include "Ivra.Core/Resources/ResourceService.h"

namespace Ivra::Testing {

/// Where samples/ shows a kind.
struct Sample {
  /// The folder of the universe that holds it.
  FilePath Universe;
  /// In there: "Tools/Home loan.simupret".
  QString Path;
};

/// The classes of all plug-ins that declare kinds, as their ids name them. Needs no application.
std::vector<QString> KindPlugins();

/// What that plug-in has declared. Several kinds may share an id.
ResourceService::Kind KindOf(const QString& pluginId);

/// The first file or folder that the program takes for that kind, those on top before those in folders.
std::optional<Sample> FindSample(const ResourceService::Kind& kind);

}  // namespace Ivra::Testing
