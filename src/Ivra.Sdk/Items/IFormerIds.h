#pragma once
#include <QString>

namespace Ivra::Sdk {

/// For an item's extension that looks in the project's data also under ids that its item may once have had.
class IFormerIds {
 public:
  virtual ~IFormerIds() = default;

  /// Called when a project is restored. It knows another item by that id, which is gone now.
  virtual void ExcludeFormerId(const QString& id) = 0;
};

}  // namespace Ivra::Sdk
