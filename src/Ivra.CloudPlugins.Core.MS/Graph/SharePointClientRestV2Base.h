#pragma once
#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointAuthenticationBase.h"
#include "Ivra.CloudPlugins.Core.MS/Graph/GraphHttp.h"
#include "Ivra.CloudPlugins.Core.MS/Graph/GraphResources.h"
#include "Ivra.CloudPlugins.Core/CloudClientBase.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Streams/ByteStream.h"

namespace Ivra::Cloud::Core::MS {

/// A request below the service's address.
struct GraphRequest {
  QByteArray Method = "GET";
  QString Path;  ///< Encoded, with its query: "/drives/d1/root?$expand=children". Or a whole address of the service's.
  QByteArray Body = {};
  QByteArray ContentType = "application/json";
  QByteArray ContentRange = {};  ///< Of a slice: "bytes 0-99/250".
  bool SendOnce = false;         ///< As in `HttpQuestion`.
  QString IfMatch = {};          ///< The only `ETag` of the item with which the service does it. Else it answers 412.
};

/// Encodes one part of a path or of a query, whatever it holds.
QString Escaped(const QString& text);
/// "/drives/{driveId}/items/{itemId}"
QString ItemPath(const QString& driveId, const QString& itemId);
/// "/drives/{driveId}/items/{folderId}:/{name}", which addresses an item by its name in a folder. A call on it follows
/// after another ":".
QString ChildPath(const QString& driveId, const QString& folderId, const QString& name);

/// A client of drives and sites, by Microsoft Graph or by a SharePoint site's own "/_api/v2.0". SharePointClientRestV2-
/// Extensions.h has its operations. All waits end when their token stops, or without one with the user's action; the
/// result is then a cancellation.
class SharePointClientRestV2Base : public CloudClientBase,
                                   public std::enable_shared_from_this<SharePointClientRestV2Base> {
 public:
  static constexpr qint64 SliceSize = 327'680;

  /// `serviceLabel` tells clients apart: a product, or the address of a library.
  SharePointClientRestV2Base(QString baseAddress, std::shared_ptr<SharePointAuthenticationBase> authenticator,
                             QString serviceLabel, Logger logger, std::shared_ptr<Platform::INetworkStatus> network);

  const QString& ServiceLabel() const { return _serviceLabel; }
  const std::shared_ptr<SharePointAuthenticationBase>& Authenticator() const { return _authenticator; }

  /// One call: the answer as a record, a `DriveItem` with all its children. `callerName` and `description` are for the
  /// log.
  template <class T>
  Task<CloudResult<T>> CallAsync(GraphRequest request, QString description, QString callerName,
                                 std::stop_token token = {}) {
    const auto self = shared_from_this();
    co_return co_await WrapGenericCallAsync(
        [=, this]() -> Task<T> {
          LogRemoteCall(callerName, description, request);
          T value = co_await parseAsync<T>((co_await SendAsync(request, token)).Body);
          if constexpr (std::is_same_v<T, DriveItem>) value = co_await withAllChildrenAsync(std::move(value), token);
          co_return value;
        },
        description, callerName);
  }
  /// Its content goes through a temporary file, which ends with the stream.
  Task<CloudResult<std::shared_ptr<ByteStream>>> DownloadAsync(GraphRequest request, QString description,
                                                               QString callerName, std::stop_token token = {});

  /// The changes below the item since the token was given; without one, all that is there.
  Task<CloudResult<DriveItemDeltaPage>> GetDriveItemDeltaAsync(QString driveId, QString itemId, QString deltaToken,
                                                               std::stop_token token = {});
  /// Where the content is asked for with the user's credentials. Converted where a format is given.
  QUrl GetContentRequestUri(const QString& driveId, const QString& itemId, const QString& format = {}) const;
  /// An address that needs no sign-in, for a while.
  Task<CloudResult<QUrl>> GetPublicContentDownloadUriAsync(QString driveId, QString itemId, QString format = {});
  /// In slices, of which a failed one is sent again. An empty file cannot be sent so.
  Task<CloudResult<DriveItem>> UploadLargeFileAsync(UploadSession session, std::shared_ptr<ByteStream> content);
  /// Asks every 5 seconds how a copy is getting on, until it has ended.
  Task<CloudResult<AsyncOperationStatus>> PollForOperationCompletionAsync(QUrl monitorAddress);

  /// Whether files of that type can be had in that format. Both with or without a dot.
  static bool SupportFormat(const QString& fileType, const QString& format);

  /// Signs the request for the service's own origin alone, follows redirects and waits where the service asks for
  /// patience. Throws a `GraphException` for a refusal.
  Task<HttpAnswer> SendAsync(GraphRequest request, std::stop_token token = {});
  void LogRemoteCall(QString callerName, const QString& description, const GraphRequest& request) const;

 protected:
  bool OnException(const std::exception_ptr& failure, bool canRetry) override;
  /// The call for the changes, as it stands behind an item's path. The token is empty for the first one.
  virtual QString DeltaCall(const QString& deltaToken) const;

 private:
  template <class T>
  static Task<T> parseAsync(QByteArray body) {
    return RunInBackground([body] { return FromJson<T>(ParseJson(body)); });
  }

  QUrl addressOf(const QString& path) const;
  Task<HttpAnswer> sendPatientlyAsync(HttpQuestion question, std::stop_token token = {});
  Task<DriveItem> withAllChildrenAsync(DriveItem item, std::stop_token token);
  Task<DriveItemDeltaPage> gatherDeltaAsync(GraphRequest request, QString description, std::stop_token token);
  Task<DriveItem> uploadAsync(UploadSession session, std::shared_ptr<ByteStream> content);
  Task<std::optional<qint64>> nextByteAsync(QUrl session);
  Task<std::shared_ptr<ByteStream>> downloadAsync(GraphRequest request, std::stop_token token);

  QString _baseAddress;
  std::shared_ptr<SharePointAuthenticationBase> _authenticator;
  QString _serviceLabel;
};

}  // namespace Ivra::Cloud::Core::MS

namespace Ivra {
using Cloud::Core::MS::SharePointClientRestV2Base;
}
