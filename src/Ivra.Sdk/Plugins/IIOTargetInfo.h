#pragma once
#include <QString>

namespace Ivra::Sdk {

/// A way into or out of the application, as menus show it.
class IIOTargetInfo {
 public:
  virtual ~IIOTargetInfo() = default;

  /// The name by which callers ask for this target. (`Id` is the constant of a plug-in's class.)
  virtual QString TargetId() const = 0;
  /// A glyph or path data.
  virtual QString Icon() const = 0;
  virtual QString Name() const = 0;
};

}  // namespace Ivra::Sdk
