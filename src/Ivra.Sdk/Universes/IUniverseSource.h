#pragma once
#include <QString>
#include <memory>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Colors/Theme.h"

namespace Ivra::Core {
class MetadataContainer;
}

namespace Ivra::Sdk {

enum class SourceAvailability { Available, Unavailable, Unplugged, Offline };

/// A place that holds universes: a folder, a drive, a cloud.
class IUniverseSource {
 public:
  virtual ~IUniverseSource() = default;

  virtual QString Name() const = 0;
  /// The default theme, unless it has found a colour of its own.
  virtual Framework::Theme Theme() const = 0;
  virtual SourceAvailability Availability() const = 0;
  /// What the side files in its root folder say; null where it has none.
  virtual Task<std::shared_ptr<const Core::MetadataContainer>> ReadMetadataAsync() = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IUniverseSource, Sdk::SourceAvailability;
}
