#pragma once
#include <memory>

#include "Ivra.Sdk/Project/IDataProvider.h"

namespace Ivra::Framework {
class IIvraFolder;
}

namespace Ivra::Sdk {

class IUniverseSource;

/// A library of content, as it is known without opening it.
class IUniverseInfo : public IDataProvider {
 public:
  QString Key() const final { return DataProviderKeys::Universe; }

  virtual QString Name() const = 0;
  /// Null where it has no content.
  virtual std::shared_ptr<Framework::IIvraFolder> StorageFolder() const = 0;
  /// May be null.
  virtual std::shared_ptr<IUniverseSource> Source() const = 0;
  /// One of the samples that come with the application.
  virtual bool IsDemo() const = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IUniverseInfo;
}
