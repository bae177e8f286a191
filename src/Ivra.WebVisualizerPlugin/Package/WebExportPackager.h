#pragma once
#include <QSet>

#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.WebVisualizerPlugin/Package/ExportState.h"

namespace Ivra::WebVisualizerPlugin {

/// Makes one share's package, in a folder of its own. It must outlive its tasks. They end as cancelled, before the next
/// item, when the export is.
class WebExportPackager {
 public:
  WebExportPackager(std::shared_ptr<IExportContext> context, WebVisualizerConfig config);

  /// Deletes what earlier runs of the program have left, but for the packages that are still to be sent. Only before
  /// the first share: it would take those of this run too.
  static Task<> RemoveLeftoversAsync();

  /// Draws and writes whatever does not depend on the mail.
  Task<> PrepareAsync(UIProgress progress);
  /// In bytes: what counts towards the limit. Files that stay in a cloud do, and thumbnails don't.
  Task<qint64> GetExportFilesSizeAsync() const;
  /// Gives the zip, which is then all that is left in the folder.
  Task<FilePath> GeneratePackageAsync(SharingInfo sharing, UIProgress progress);
  /// Deletes the folder with all that it holds.
  Task<> CleanupBackupFilesAsync() const;

 private:
  struct PackedFile {
    QString InstanceId;
    QString Name;
  };

  void throwIfCancelled() const { ThrowIfStopped(_context->CancellationToken()); }
  Task<> prepareAsync(UIProgress progress);
  Task<> exportBackgroundAsync();
  Task<> exportWorkspacePreviewAsync();
  Task<> generateThumbnailsAsync(std::shared_ptr<IItemInstance> instance);
  Task<> exportInstancesAsync(ItemInstances instances, UIProgress progress);
  bool shouldExportAsFile(const IItemInstance& instance) const;

  const std::shared_ptr<IExportContext> _context;
  const WebVisualizerConfig _config;
  const FilePath _folder;
  std::vector<PackedFile> _thumbnails;
  std::vector<PackedFile> _instanceFiles;
  std::vector<std::shared_ptr<IIvraFile>> _measuredFiles;
  QSet<QString> _drawn;  // The ids of the instances whose thumbnail was tried.
  std::optional<QString> _background;
  bool _hasPreview = false;
};

}  // namespace Ivra::WebVisualizerPlugin
