#pragma once
#include <QMap>
#include <QUrl>

#include "Ivra.Framework/Services/UIProgressInfo.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Platform/DesktopNotifications.h"

namespace Ivra::Sdk {

using HttpHeaders = QMap<QByteArray, QByteArray>;

class IHttpHeaderRequestAuthenticator {
 public:
  virtual ~IHttpHeaderRequestAuthenticator() = default;
  /// The headers that a request to this address needs. They never follow a redirect to another host, and are never
  /// stored.
  virtual Task<HttpHeaders> ApplyAsync(QUrl uri, bool forceRefresh) = 0;
};

using Authenticator = std::shared_ptr<IHttpHeaderRequestAuthenticator>;

enum class BackgroundTransferType { Download, Upload };
/// A small transfer reports only its end, and is lost when the program ends. A large one goes on at the next start.
enum class BackgroundTransferSizeType { Small, Large };
enum class BackgroundTransferStatus { Pending, InProgress, Ended };
enum class BackgroundTransferEndStatus { Undefined, Error, Success };

struct BackgroundTransferInfo {
  QUrl Uri;
  BackgroundTransferType Type = BackgroundTransferType::Download;
  BackgroundTransferSizeType SizeType = BackgroundTransferSizeType::Small;
  BackgroundTransferStatus Status = BackgroundTransferStatus::Pending;
  BackgroundTransferEndStatus EndStatus = BackgroundTransferEndStatus::Undefined;
  qint64 Bytes = 0;  ///< How much was transferred. `TotalBytes` once the transfer has ended, whatever the outcome.
  qint64 TotalBytes = 0;
  std::shared_ptr<IIvraFile> DestinationFile;  ///< What was downloaded; null until that has succeeded.
  int ErrorCode = -1;                          ///< An HTTP status; a number below 100 says what went wrong on the way.
  QString ErrorMessage;
};

class IBackgroundTransfer {
 public:
  using Progress = std::function<void(const BackgroundTransferInfo&)>;

  virtual ~IBackgroundTransfer() = default;

  virtual const BackgroundTransferInfo& Info() const = 0;
  /// Starts the transfer, or joins it if it runs already; the latest caller's `progress` is told of it. The task ends
  /// with the transfer and never fails: the outcome is in `Info`.
  virtual Task<> StartOrResumeAsync(Progress progress = {}) = 0;
  /// Stops the transfer, which then ends with the error "OperationCanceled".
  virtual void Cancel() = 0;
};

/// One batch of downloads, a few at a time. After too many have failed, no further one starts.
class IBackgroundDownloadGroup {
 public:
  virtual ~IBackgroundDownloadGroup() = default;

  virtual void Add(const QUrl& uri, std::shared_ptr<IIvraFolder> destinationFolder, const QString& fileName,
                   qint64 size) = 0;
  /// Runs all downloads. The task ends well even if some of them fail. `progress` may be null.
  virtual Task<> StartAsync(UIProgress progress) = 0;
  virtual const std::vector<std::shared_ptr<IBackgroundTransfer>>& Downloads() const = 0;
};

/// The downloads and uploads that have not ended, one of each for an address.
class IBackgroundSyncService {
 public:
  struct Found {
    std::shared_ptr<IBackgroundTransfer> Transfer;
    bool Created = false;
  };

  virtual ~IBackgroundSyncService() = default;

  /// Takes up the transfers that the program's last run left unfinished. One that needs credentials waits until
  /// somebody asks for it again.
  virtual Task<> EnsureAllResumedAsync() = 0;

  /// The download of that address. If there is one already, only its size is updated. The authenticator may be null.
  virtual Found GetOrCreateDownload(const QUrl& uri, std::shared_ptr<IIvraFolder> destinationFolder,
                                    const QString& fileName, qint64 size, Authenticator authenticator) = 0;
  /// The upload to that address, by PUT. A source in the application's temporary folder is deleted when the upload
  /// ends, whatever the outcome. `headers` are stored with it for the next start, and so must be no secret.
  virtual Found GetOrCreateUpload(const QUrl& destinationUri, std::shared_ptr<IIvraFile> sourceFile, qint64 totalBytes,
                                  Authenticator authenticator, Platform::DesktopNotification onSuccess = {},
                                  Platform::DesktopNotification onFailure = {}, HttpHeaders headers = {}) = 0;

  virtual std::shared_ptr<IBackgroundDownloadGroup> CreateDownloadGroup(const QString& name,
                                                                        Authenticator authenticator) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::Authenticator, Sdk::BackgroundTransferEndStatus, Sdk::BackgroundTransferInfo,
    Sdk::BackgroundTransferSizeType, Sdk::BackgroundTransferStatus, Sdk::BackgroundTransferType,
    Sdk::IBackgroundDownloadGroup, Sdk::IBackgroundSyncService, Sdk::IBackgroundTransfer,
    Sdk::IHttpHeaderRequestAuthenticator;
}
