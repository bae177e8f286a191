#pragma once
#include <QImage>

#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Sdk/Export/IExportTarget.h"
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::Framework {
class IIvraStoreItem;
}

namespace Ivra::Sdk {

/// Where an export shows its pages and its progress. Null leaves that to the export service.
class IExportUIContext;

/// What is to be sent.
struct ExportArgs {
  QString Title;
  QString MessageBody;
  Sdk::ItemInstances ItemInstances;
  /// Files that go with the content, unchanged.
  std::vector<std::shared_ptr<Framework::IIvraStoreItem>> Files;
  /// A picture of the whole board; may be null.
  QImage WorkspaceCapture;
  bool IncludeWorkspaceCapture = false;
  /// Whether all content goes into one PDF. Without a value, the user may choose.
  std::optional<bool> ConcatInPdf;
  /// The items that are attached to the instances are exported with them.
  bool IsPinnedItems = false;
  bool FavoriteItemsSharing = false;
};

class IExportService {
 public:
  using Targets = std::vector<std::shared_ptr<IExportTarget>>;

  virtual ~IExportService() = default;

  virtual void AddExportTarget(std::shared_ptr<IExportTarget> target) = 0;
  /// The targets that can take content now. Here and below, `project` is null while none is open.
  virtual Targets GetExportTargets(const std::shared_ptr<IProject>& project) const = 0;
  virtual Task<> ExportContentAsync(QString targetId, std::shared_ptr<IProject> project, ExportArgs args,
                                    std::stop_token token = {}, std::shared_ptr<IExportUIContext> ui = {}) = 0;

  Event<> ExportStarted;
  Event<> ExportEnded;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::ExportArgs, Sdk::IExportService, Sdk::IExportTarget, Sdk::IExportUIContext;
}
