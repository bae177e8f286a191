#pragma once
#include "Ivra.Core.UI/Services/App/ProjectLife.h"

namespace Ivra::Core::UI {

struct ShareOptions {
  bool IncludeWorkspaceCapture = false;
  /// The instances are the favourites, and no picture of the board is made.
  bool FavoriteItemsSharing = false;
  /// Empty for the project's name.
  QString Title = {};
};

struct ItemExportOptions {
  bool IsPinnedItems = false;
  bool ConcatInPdf = false;
};

/// Hands projects and instances to the `IExportService`, which also tells when an export starts and ends.
class Sharing {
 public:
  static constexpr auto MailTargetId = "OutlookO365ExportTarget";

  explicit Sharing(const ProjectLife& life) : _life(life) {}

  /// Those that are offered for the current project, or for none.
  IExportService::Targets ExportTargets() const;
  /// By its id in any letter case; null where there is none.
  std::shared_ptr<IExportTarget> GetExportTarget(const QString& id) const;

  /// A copy of its package that carries its files. Needs no open project.
  Task<> ExportProjectFileAsync(ProjectInfo stored, QString targetId) const;
  Task<> ExportItemInstancesAsync(WorkspaceItemInstances instances, QString targetId,
                                  ItemExportOptions options = {}) const;
  Task<> ShareAsync(QString targetId, ItemInstances instances, ShareOptions options = {}, std::stop_token token = {},
                    std::shared_ptr<IExportUIContext> ui = {}) const;
  /// Does nothing without a mail target.
  Task<> ShowComposeMailAsync(std::shared_ptr<IExportUIContext> ui, std::stop_token token, QString title, QString body,
                              ItemInstances instances, QImage image = {}) const;

 private:
  const ProjectLife& _life;
};

}  // namespace Ivra::Core::UI
