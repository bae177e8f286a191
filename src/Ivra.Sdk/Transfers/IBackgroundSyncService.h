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
  /// The headers for a request to that address. They never follow a redirect to another host, and are never stored.
  virtual Task<HttpHeaders> ApplyAsync(QUrl uri, bool forceRefresh) = 0;
};

using Authenticator = std::shared_ptr<IHttpHeaderRequestAuthenticator>;

enum class BackgroundTransferType { Download, Upload };
/// A small transfer tells only of its end, and is lost with the program. A large one goes on at the next start.
enum class BackgroundTransferSizeType { Small, Large };
enum class BackgroundTransferStatus { Pending, InProgress, Ended };
enum class BackgroundTransferEndStatus { Undefined, Error, Success };

struct BackgroundTransferInfo {
  QUrl Uri;
  BackgroundTransferType Type = BackgroundTransferType::Download;
  BackgroundTransferSizeType SizeType = BackgroundTransferSizeType::Small;
  BackgroundTransferStatus Status = BackgroundTransferStatus::Pending;
  BackgroundTransferEndStatus EndStatus = BackgroundTransferEndStatus::Undefined;
  qint64 Bytes = 0;  ///< All of `TotalBytes` at any end.
  qint64 TotalBytes = 0;
  std::shared_ptr<IIvraFile> DestinationFile;  ///< Of a download that has succeeded.
  int ErrorCode = -1;                          ///< An HTTP status, or below 100 what went wrong on the way.
  QString ErrorMessage;
};

class IBackgroundTransfer {
 public:
  using Progress = std::function<void(const BackgroundTransferInfo&)>;

  virtual ~IBackgroundTransfer() = default;

  virtual const BackgroundTransferInfo& Info() const = 0;
  /// It runs once, however many ask; the latest `progress` hears of it. Ends with the transfer, and never fails:
  /// the outcome is in `Info`.
  virtual Task<> StartOrResumeAsync(Progress progress = {}) = 0;
  /// It ends as an error, "OperationCanceled".
  virtual void Cancel() = 0;
};

/// One batch of downloads, a few at a time. After too many have failed, no further one starts.
class IBackgroundDownloadGroup {
 public:
  virtual ~IBackgroundDownloadGroup() = default;

  virtual void Add(const QUrl& uri, std::shared_ptr<IIvraFolder> destinationFolder, const QString& fileName,
                   qint64 size) = 0;
  /// Downloads that fail do not fail it. `progress` may be null.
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

  /// Takes up what the last run left unfinished. What needs credentials waits until somebody asks for it again.
  virtual Task<> EnsureAllResumedAsync() = 0;

  /// A transfer that exists takes only the size. The authenticator may be null.
  virtual Found GetOrCreateDownload(const QUrl& uri, std::shared_ptr<IIvraFolder> destinationFolder,
                                    const QString& fileName, qint64 size, Authenticator authenticator) = 0;
  /// A PUT. A source in the application's temporary folder is deleted at any end.
  virtual Found GetOrCreateUpload(const QUrl& destinationUri, std::shared_ptr<IIvraFile> sourceFile, qint64 totalBytes,
                                  Authenticator authenticator, Platform::DesktopNotification onSuccess = {},
                                  Platform::DesktopNotification onFailure = {}) = 0;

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
