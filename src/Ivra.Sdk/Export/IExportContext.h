#pragma once
#include "Ivra.Framework/Services/Page.h"
#include "Ivra.Framework/Services/UIProgressInfo.h"
#include "Ivra.Platform/Storage/FilePath.h"
#include "Ivra.Sdk/Export/IExportHelper.h"
#include "Ivra.Sdk/Export/IExportService.h"
#include "Ivra.Sdk/Project/IProject.h"

// What a target works with during one export.
namespace Ivra::Sdk {

/// A target may change it before it asks for the package.
struct ExportTargetContextInfo : ExportArgs {
  /// Null while none is open.
  std::shared_ptr<IProject> Project;
  std::shared_ptr<IExportTarget> ExportTarget;
  bool IsSharedMode = false;
};

/// What an export will hand over. Nothing is drawn or written until somebody asks for the files.
struct DataPackage {
  QString Title;
  QString Description;
  /// With their dots.
  QStringList FileTypes;
  /// Owns all that it needs, and may be called after the export has ended. It tells the user what it had to leave out,
  /// and fails if that is everything. The files last until the program's next start.
  std::function<Task<std::vector<FilePath>>(UIProgress progress)> GetStorageItemsAsync;
};

struct ExportNavigation {
  /// The user can neither go back nor close while the page is shown.
  bool DisableMainAction = false;
  bool RemoveFromHistoryWhenLeft = false;
  bool ClearHistory = false;
};

/// Where an export meets its user. Once that has left, it shows nothing more.
class IExportUIContext {
 public:
  virtual ~IExportUIContext() = default;

  /// Hold it while the work lasts. An empty title gives a general one.
  virtual UIProgress GetDefaultProgressUI(const QString& title, bool disableMainAction) = 0;
  virtual void OnError(const QString& message, const std::exception_ptr& failure) = 0;
  /// Lets the user decide what is still open. False where the user went back instead.
  virtual Task<bool> RequestUserOptionsAsync(std::shared_ptr<ExportTargetContextInfo> info) = 0;
  virtual void Back() = 0;
  virtual void UserCancel() = 0;

  /// An export that was not started in the share dialog has no place for pages, and navigating fails.
  virtual bool CanNavigate() const = 0;
  /// The view lies on paper, and is given its width and height.
  virtual bool Navigate(Framework::Page page, ExportNavigation how = {}) = 0;

  /// The user went back from the progress.
  Event<> BackRequested;
};

class IExportContext {
 public:
  virtual ~IExportContext() = default;

  virtual IExportUIContext& UiContext() const = 0;
  virtual const std::shared_ptr<ExportTargetContextInfo>& Info() const = 0;
  virtual std::shared_ptr<IExportHelper> ExportHelper() const = 0;
  /// Nothing where there is nothing to export. The name is for the log.
  virtual std::optional<DataPackage> ExportToDataPackage(const QString& targetName) const = 0;
  virtual std::stop_token CancellationToken() const = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::DataPackage, Sdk::ExportNavigation, Sdk::ExportTargetContextInfo, Sdk::IExportContext;
}
