#pragma once
#include "Ivra.Framework/Services/Page.h"
#include "Ivra.Framework/Services/UIProgressInfo.h"
#include "Ivra.Platform/Storage/FilePath.h"
#include "Ivra.Sdk/Export/IExportHelper.h"
#include "Ivra.Sdk/Export/IExportService.h"
#include "Ivra.Sdk/Project/IProject.h"

// What a target works with during one export.
namespace Ivra::Sdk {

/// What is exported, and how. A target may change it before it asks for the package.
struct ExportTargetContextInfo : ExportArgs {
  /// The open project; null while none is open.
  std::shared_ptr<IProject> Project;
  std::shared_ptr<IExportTarget> ExportTarget;
  bool IsSharedMode = false;
};

/// What an export will hand over. Nothing is drawn or written until somebody asks for the files.
struct DataPackage {
  QString Title;
  QString Description;
  /// The extensions of the files to come, with their dots.
  QStringList FileTypes;
  /// Writes the files and gives their paths. It owns all that it needs, so it may be called after the export has ended.
  /// It tells the user what it had to leave out, and fails if that is everything. The files last until the program's
  /// next start; for those that another program gets, call `ExportedFiles::Keep`.
  std::function<Task<std::vector<FilePath>>(UIProgress progress)> GetStorageItemsAsync;
};

struct ExportNavigation {
  /// The user can neither go back nor close while the page is shown.
  bool DisableMainAction = false;
  bool RemoveFromHistoryWhenLeft = false;
  bool ClearHistory = false;
};

/// Where an export meets its user. It shows nothing more once the user has left the export.
class IExportUIContext {
 public:
  virtual ~IExportUIContext() = default;

  /// Shows how far the export has come. The caller reports through the result, and holds it for as long as the work
  /// lasts. An empty title gives a general one.
  virtual UIProgress GetDefaultProgressUI(const QString& title, bool disableMainAction) = 0;
  virtual void OnError(const QString& message, const std::exception_ptr& failure) = 0;
  /// Lets the user decide what `info` still leaves open. Gives false if the user goes back instead.
  virtual Task<bool> RequestUserOptionsAsync(std::shared_ptr<ExportTargetContextInfo> info) = 0;
  virtual void Back() = 0;
  virtual void UserCancel() = 0;

  /// Whether `Navigate` can show pages. An export that was not started in the share dialog has no place for them.
  virtual bool CanNavigate() const = 0;
  /// Shows a page of the target's own, on the dialog's paper, which also sets its width and height. False where
  /// `CanNavigate` is.
  virtual bool Navigate(Framework::Page page, ExportNavigation how = {}) = 0;

  /// Raised when the user goes back from the progress page.
  Event<> BackRequested;
};

class IExportContext {
 public:
  virtual ~IExportContext() = default;

  virtual IExportUIContext& UiContext() const = 0;
  virtual const std::shared_ptr<ExportTargetContextInfo>& Info() const = 0;
  virtual std::shared_ptr<IExportHelper> ExportHelper() const = 0;
  /// What this export hands over; nothing where there is nothing to export. `targetName` is for the log.
  virtual std::optional<DataPackage> ExportToDataPackage(const QString& targetName) const = 0;
  virtual std::stop_token CancellationToken() const = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::DataPackage, Sdk::ExportNavigation, Sdk::ExportTargetContextInfo, Sdk::IExportContext;
}
