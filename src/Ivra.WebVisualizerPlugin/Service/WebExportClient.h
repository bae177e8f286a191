#pragma once
#include "Ivra.Sdk/Transfers/IBackgroundSyncService.h"
#include "Ivra.WebVisualizerPlugin/Service/Messages.h"

namespace Ivra::WebVisualizerPlugin {

/// Talks to the service about one share. Requests fail with a `ServerConnectionException` where no answer comes that
/// can be read; a refusal is an answer, with its `Error`.
class WebExportClient {
 public:
  explicit WebExportClient(QUrl serviceAddress) : _serviceAddress(std::move(serviceAddress)) {}

  Task<ExportProjectResponse> GetUploadTokenAsync(ExportProjectMessage message, std::stop_token token) const;
  Task<ExportProjectLink> GetExportProjectLinkAsync(QString keepsakeId, std::stop_token token) const;

  /// The address to upload to. Empty where the answer has none that is as safe as the service's own.
  QUrl UploadAddressOf(const ExportProjectResponse& response) const;
  /// An upload that is yet to be started. With `notify`, the desktop tells of its end.
  static std::shared_ptr<IBackgroundTransfer> CreateUpload(const QUrl& address, const FilePath& package, qint64 size,
                                                           bool notify);

 private:
  QUrl _serviceAddress;
};

}  // namespace Ivra::WebVisualizerPlugin
