#pragma once
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Export/IExportContext.h"
#include "Ivra.Sdk/Transfers/IBackgroundSyncService.h"
#include "Ivra.WebVisualizerPlugin/Package/WebExportPackager.h"
#include "Ivra.WebVisualizerPlugin/Service/WebExportClient.h"

namespace Ivra::WebVisualizerPlugin {

struct UnsentMail;

/// One web share, from the choice of the target until the presenter is done with it.
class WebVisualizerViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The export makes it.")
  /// Of the upload, from 0 to 1.
  IVRA_READONLY_PROPERTY(double, Progress, progress, 0)
  /// The package has arrived, and the service prepares its link.
  IVRA_READONLY_PROPERTY(bool, IsPolling, isPolling, false)
  /// Says of a large package how far the service has come with it.
  IVRA_READONLY_PROPERTY(QString, SizeWarning, sizeWarning)
  Q_PROPERTY(bool canHideUpload READ CanHideUpload CONSTANT)
  Q_PROPERTY(bool canShowMemoryDashboard READ CanShowMemoryDashboard CONSTANT)
  IVRA_COMMAND(CancelOperationCommand, cancelOperationCommand)
  IVRA_COMMAND(HideUploadCommand, hideUploadCommand)
  IVRA_COMMAND(CloseCommand, closeCommand)
  IVRA_COMMAND(ShowMemoryDashboardCommand, showMemoryDashboardCommand)

 public:
  WebVisualizerViewModel(std::shared_ptr<IExportContext> context, WebVisualizerConfig config,
                         std::shared_ptr<UnsentMail> unsentMail);

  /// Ends well when the presenter closes, hides or cancels it.
  Task<> ExportAsync();

  KeepsakeResultMode ResultMode() const { return _resultMode; }
  /// Whether the presenter may go on with the presentation while the upload finishes.
  bool CanHideUpload() const;
  bool CanShowMemoryDashboard() const;

 private:
  Task<> shareAsync();
  /// Gives the address to upload to.
  Task<QUrl> prepareAsync();
  Task<FilePath> packAsync(SharingInfo sharing);
  Task<> uploadAsync(QUrl address, FilePath package);
  Task<ExportProjectLink> awaitLinkAsync();
  void showBytesUploaded(qint64 bytes);
  void navigate(const char* view, ExportNavigation how);

  const std::shared_ptr<IExportContext> _context;
  const WebVisualizerConfig _config;
  const KeepsakeResultMode _resultMode;
  const std::shared_ptr<UnsentMail> _unsentMail;
  WebExportPackager _packager;
  const WebExportClient _client;
  QString _keepsakeId;
  qint64 _packageSize = 0;
  std::shared_ptr<IBackgroundTransfer> _upload;  // Until it has ended.
  std::stop_source _end;
  bool _isHidden = false;
};

}  // namespace Ivra::WebVisualizerPlugin
