#pragma once
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Export/IExportContext.h"

namespace Ivra::UI {

class ExportHelper;

/// Knows the targets, and runs an export with one of them. What earlier ones have left goes at the start, and before
/// the next that is alone, except what other programs may still need.
class ExportService final : public IExportService, public std::enable_shared_from_this<ExportService> {
 public:
  using Dependencies = Needs<ExportHelper>;
  explicit ExportService(std::shared_ptr<ExportHelper> helper);

  void AddExportTarget(std::shared_ptr<IExportTarget> target) override;
  Targets GetExportTargets(const std::shared_ptr<IProject>& project) const override;
  /// Without `ui`, progress shows in the loading indicator, where the user can cancel.
  Task<> ExportContentAsync(QString targetId, std::shared_ptr<IProject> project, ExportArgs args,
                            std::stop_token token = {}, std::shared_ptr<IExportUIContext> ui = {}) override;

 private:
  class Context;

  /// Between `ExportStarted` and `ExportEnded`.
  Subscription announce();

  std::shared_ptr<ExportHelper> _helper;
  Targets _targets;
  Task<> _oldRunsRemoved;
  int _running = 0;
};

}  // namespace Ivra::UI
