#pragma once
#include <QDateTime>
#include <memory>

namespace Ivra::Framework {
class IIvraFile;
}

namespace Ivra::Sdk {

/// The package of a saved project.
class IProjectFileInfo {
 public:
  virtual ~IProjectFileInfo() = default;

  virtual std::shared_ptr<Framework::IIvraFile> StorageFile() const = 0;
  /// It lies outside the application's stores, and has no folder of its own for imported files.
  virtual bool IsExternal() const = 0;
  /// Each is invalid where it is not known.
  virtual QDateTime ItemDate() const = 0;
  virtual QDateTime DateModified() const = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IProjectFileInfo;
}
