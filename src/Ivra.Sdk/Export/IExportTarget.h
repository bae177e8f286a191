#pragma once
#include "Ivra.Sdk/Plugins/IIOTargetInfo.h"
#include "Ivra.Sdk/Plugins/PluginInfo.h"

namespace Ivra::Sdk {

class IExportContext;
class IProject;

/// A place to which content can be sent.
class IExportTarget : public IIOTargetInfo {
 public:
  virtual QString Description() const = 0;
  /// The name under which the log counts the target's use: "Share.WindowsOpen".
  virtual QString ActionLogUI() const = 0;
  /// Whether menus offer the target now. `project` is null while none is open.
  virtual bool IsActive(const std::shared_ptr<IProject>& project) const = 0;
  virtual Task<> ShowExportUIAsync(std::shared_ptr<IExportContext> context) = 0;
};

class IExportTargetPlugin : public IExportTarget {
 public:
  using Info = PluginInfoOf<IExportTargetPlugin>;

  virtual void Initialize(Info&) {}
};

}  // namespace Ivra::Sdk
