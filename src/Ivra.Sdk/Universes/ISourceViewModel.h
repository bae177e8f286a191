#pragma once
#include <memory>
#include <vector>

#include "Ivra.Framework/Core/Colors/Theme.h"

// What a universe selector sees of the start page.
namespace Ivra::Sdk {

/// A universe's entry on the page.
class ISourceUniverseActionViewModel {
 public:
  virtual ~ISourceUniverseActionViewModel() = default;
  virtual QString UniverseName() const = 0;
  /// What a touch on the entry does.
  virtual void Open() = 0;
};

/// The source whose universes the page shows.
class ISourceViewModel {
 public:
  virtual ~ISourceViewModel() = default;
  virtual Framework::Theme SourceTheme() const = 0;
  virtual std::vector<std::shared_ptr<ISourceUniverseActionViewModel>> UniverseEntries() const = 0;
};

}  // namespace Ivra::Sdk
