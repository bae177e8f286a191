#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointClientRestV2Extensions.h"

#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.Framework/Imaging/Imaging.h"

namespace Ivra::Cloud::Core::MS {
namespace {

constexpr auto WithRoot = "?$expand=root";
constexpr auto ConflictKey = "@microsoft.graph.conflictBehavior";
constexpr auto DriveItemType = "microsoft.graph.driveItem";

/// Of "a/b c": "a/b%20c".
QString escapedPath(const QString& path) {
  QStringList names = SplitPath(path);
  for (QString& name : names) name = Escaped(name);
  return names.join('/');
}

QString appDataPath(const QString& fileName) { return "/me/drive/special/approot:/" + Escaped(fileName) + ":/content"; }

/// The whole content at hand, so that a request that is sent again is whole again.
Task<CloudResult<DriveItem>> putAsync(SharePointClient client, QString path, Content content, QString description,
                                      QString callerName, QString version = {}) {
  const Task<QByteArray> reading = content->ToBytesAsync();
  if (const auto failure = co_await Framework::FailureOf(reading)) co_return CloudResult<DriveItem>::Ko(failure);
  const GraphRequest request{.Method = "PUT",
                             .Path = path,
                             .Body = reading.Result(),
                             .ContentType = "application/octet-stream",
                             .IfMatch = version};
  co_return co_await client->CallAsync<DriveItem>(request, description, callerName);
}

/// Empty where there is no such item.
Task<QString> eTagAtAsync(SharePointClient client, QString path) {
  try {
    co_return FromJson<DriveItem>(ParseJson((co_await client->SendAsync({.Path = path})).Body)).ETag;
  } catch (const GraphException& failure) {
    if (failure.Status != 404) throw;
  }
  co_return QString();
}

template <class T>
Task<CloudResult<std::vector<T>>> firstPageAsync(Task<CloudResult<GraphPage<T>>> call) {
  return WrapAsync<std::vector<T>>(std::move(call), [](GraphPage<T> page) { return std::move(page.Value); });
}

}  // namespace

Task<CloudResult<Drive>> GetDriveAsync(SharePointClient client, QString driveId, std::stop_token token) {
  return client->CallAsync<Drive>({.Path = "/drives/" + Escaped(driveId) + WithRoot}, driveId, "GetDriveAsync", token);
}

Task<CloudResult<DriveItem>> GetDriveRootAsync(SharePointClient client, QString driveId, std::stop_token token) {
  return client->CallAsync<DriveItem>({.Path = "/drives/" + Escaped(driveId) + "/root"},
                                      "Get root for drive " + driveId, "GetDriveRootAsync", token);
}

Task<CloudResult<Drive>> GetMeDefaultDriveAsync(SharePointClient client, std::stop_token token) {
  return client->CallAsync<Drive>({.Path = QString("/me/drive") + WithRoot}, "Me", "GetMeDefaultDriveAsync", token);
}

Task<CloudResult<Drive>> GetSiteDefaultDriveAsync(SharePointClient client, QString siteId, std::stop_token token) {
  return client->CallAsync<Drive>({.Path = "/sites/" + Escaped(siteId) + "/drive" + WithRoot},
                                  "Get default drive for site " + siteId, "GetSiteDefaultDriveAsync", token);
}

Task<CloudResult<std::vector<Drive>>> GetSiteDrivesAsync(SharePointClient client, QString siteId,
                                                         std::stop_token token) {
  return firstPageAsync(
      client->CallAsync<GraphPage<Drive>>({.Path = "/sites/" + Escaped(siteId) + "/drives" + WithRoot},
                                          "Get drives for site " + siteId, "GetSiteDrivesAsync", token));
}

Task<CloudResult<Drive>> GetSiteDriveByNameAsync(SharePointClient client, QString siteId, QString name,
                                                 std::stop_token token) {
  const auto drives = co_await GetSiteDrivesAsync(client, siteId, token);
  if (!drives.IsSuccess()) co_return CloudResult<Drive>::WrapKo(drives);
  for (const Drive& drive : *drives.Result)
    if (drive.Name.compare(name, Qt::CaseInsensitive) == 0) co_return CloudResult<Drive>::Ok(drive);
  co_return CloudResult<Drive>::Ko("Can't find library named " + name +
                                   " on site. Please review configuration or user access rights.");
}

Task<CloudResult<Site>> GetSiteByUriAsync(SharePointClient client, QUrl siteAddress, std::stop_token token) {
  const QString path = siteAddress.path(QUrl::FullyDecoded);
  return client->CallAsync<Site>({.Path = "/sites/" + siteAddress.host() + ":/" + escapedPath(path)}, {},
                                 "Get site " + path + " on " + siteAddress.host(), token);
}

Task<CloudResult<std::vector<Site>>> SearchSitesAsync(SharePointClient client, QString text, std::stop_token token) {
  return firstPageAsync(client->CallAsync<GraphPage<Site>>(
      {.Path = "/sites?search=" + QString::fromLatin1(QUrl::toPercentEncoding(text))}, "Search sites " + text,
      "SearchSitesAsync", token));
}

Task<CloudResult<Site>> GetGroupRootSiteAsync(SharePointClient client, QString groupId, std::stop_token token) {
  return client->CallAsync<Site>({.Path = "/groups/" + Escaped(groupId) + "/sites/root"},
                                 "Group " + groupId + " > Get root site", "GetGroupRootSiteAsync", token);
}

Task<CloudResult<Drive>> GetGroupDefaultDriveAsync(SharePointClient client, QString groupId, std::stop_token token) {
  return client->CallAsync<Drive>({.Path = "/groups/" + Escaped(groupId) + "/drive"},
                                  "Group " + groupId + " > Get default drive", "GetGroupDefaultDriveAsync", token);
}

Task<CloudResult<DriveItem>> GetGroupItemWithPathAsync(SharePointClient client, QString groupId, QString path,
                                                       std::stop_token token) {
  return client->CallAsync<DriveItem>(
      {.Path = "/groups/" + Escaped(groupId) + "/drive/root:/" + escapedPath(path) + ':'},
      "Group " + groupId + " > Get item with path " + path, "GetGroupItemWithPathAsync", token);
}

Task<CloudResult<std::optional<Organization>>> GetFirstOrganizationAsync(SharePointClient client,
                                                                         std::stop_token token) {
  return WrapAsync<std::optional<Organization>>(
      client->CallAsync<GraphPage<Organization>>({.Path = "/organization"}, {}, "Get first organization", token),
      [](const GraphPage<Organization>& page) {
        return page.Value.empty() ? std::nullopt : std::optional(page.Value.front());
      });
}

Task<CloudResult<DriveItem>> GetDriveItemWithChildrenAsync(SharePointClient client, QString driveId, QString itemId) {
  return client->CallAsync<DriveItem>({.Path = ItemPath(driveId, itemId) + "?$expand=children"},
                                      "$Drive " + driveId + " > Get DriveItem " + itemId,
                                      "GetDriveItemWithChildrenAsync");
}

Task<CloudResult<Content>> GetLargeThumbnailAsync(SharePointClient client, QString driveId, QString itemId) {
  return client->DownloadAsync({.Path = ItemPath(driveId, itemId) + "/thumbnails/0/large/content"},
                               "Drive " + driveId + " > Get large thumbnail for item " + itemId,
                               "GetLargeThumbnailAsync");
}

Task<CloudResult<QImage>> GetThumbnailPictureAsync(SharePointClient client, QString driveId, QString itemId) {
  const auto content = co_await GetLargeThumbnailAsync(client, driveId, itemId);
  if (!content.IsSuccess()) co_return CloudResult<QImage>::WrapKo(content);
  const Task<QImage> picture = DecodeImageAsync(*content.Result);
  const std::exception_ptr failure = co_await Framework::FailureOf(picture);
  co_return failure ? CloudResult<QImage>::Ko(failure) : CloudResult<QImage>::Ok(picture.Result());
}

Task<CloudResult<Content>> GetDriveItemContentAsync(SharePointClient client, QString driveId, QString itemId,
                                                    QString format) {
  const QString option = format.isEmpty() ? QString() : "?format=" + Escaped(format);
  return client->DownloadAsync({.Path = ItemPath(driveId, itemId) + "/content" + option},
                               "Drive " + driveId + " > Get content for item " + itemId, "GetDriveItemContentAsync");
}

Task<CloudResult<DriveItem>> PutFileContentAsync(SharePointClient client, QString driveId, QString folderId,
                                                 QString fileName, Content content, ConflictBehavior conflict,
                                                 QString version) {
  const QString option =  // To replace is what the service does by itself.
      conflict == ConflictBehavior::Replace ? QString() : QString("?") + ConflictKey + '=' + NameOf(conflict);
  return putAsync(client, ChildPath(driveId, folderId, fileName) + ":/content" + option, content,
                  "Drive " + driveId + " > Put file " + fileName + " content in folder " + folderId,
                  "PutFileContentAsync", version);
}

Task<CloudResult<UploadSession>> CreateUploadFileSessionAsync(SharePointClient client, QString driveId,
                                                              QString folderId, QString fileName,
                                                              ConflictBehavior conflict, QString version) {
  const QString path = ChildPath(driveId, folderId, fileName);
  CloudResult<QString> replaced;
  if (conflict == ConflictBehavior::Replace) {
    replaced = co_await client->WrapGenericCallAsync([=] { return eTagAtAsync(client, path); }, fileName,
                                                     "CreateUploadFileSessionAsync");
    if (!replaced.IsSuccess()) co_return CloudResult<UploadSession>::WrapKo(replaced);
  }
  const JsonObject body{{"item", JsonObject{{ConflictKey, NameOf(conflict)}}}};
  auto result = co_await client->CallAsync<UploadSession>(
      {.Method = "POST", .Path = path + ":/createUploadSession", .Body = PrintJson(body), .IfMatch = version},
      "Drive " + driveId + " > Create upload session for file " + fileName + " in folder " + folderId,
      "CreateUploadFileSessionAsync");
  // A file that the service renames is not found by this name.
  if (result.Result && conflict != ConflictBehavior::Rename) {
    result.Result->ItemPath = path;
    result.Result->ReplacedETag = replaced.Result.value_or(QString());
  }
  co_return result;
}

Task<CloudResult<DriveItem>> AddFolderAsync(SharePointClient client, QString driveId, QString parentId, QString name,
                                            ConflictBehavior conflict) {
  const JsonObject body{
      {"@odata.type", DriveItemType}, {"name", name}, {"folder", JsonObject()}, {ConflictKey, NameOf(conflict)}};
  return client->CallAsync<DriveItem>(
      {.Method = "POST", .Path = ItemPath(driveId, parentId) + "/children", .Body = PrintJson(body)},
      "Drive " + driveId + " > Add folder " + name + " to item " + parentId, "AddFolderAsync");
}

Task<CloudResult<DriveItem>> RenameDriveItemAsync(SharePointClient client, QString driveId, QString itemId,
                                                  QString newName) {
  const JsonObject body{{"@odata.type", DriveItemType}, {"name", newName}};
  return client->CallAsync<DriveItem>({.Method = "PATCH", .Path = ItemPath(driveId, itemId), .Body = PrintJson(body)},
                                      "Drive " + driveId + " > Rename item " + itemId + " to " + newName,
                                      "RenameDriveItemAsync");
}

Task<CloudResponse> DeleteDriveItemAsync(SharePointClient client, QString driveId, QString itemId) {
  const GraphRequest request{.Method = "DELETE", .Path = ItemPath(driveId, itemId)};
  const QString description = "Drive " + driveId + " > Delete item " + itemId;
  const auto result = co_await client->WrapGenericCallAsync(
      [=]() -> Task<bool> {
        client->LogRemoteCall("DeleteDriveItem", description, request);
        try {
          co_await client->SendAsync(request);
        } catch (const GraphException& failure) {
          if (failure.Status != 404) throw;
        }
        co_return true;
      },
      description, "DeleteDriveItemAsync");
  co_return CloudResponse{result.Exception};
}

Task<CloudResult<QUrl>> StartCopyDriveItemAsync(SharePointClient client, QString driveId, QString itemId,
                                                QString targetDriveId, QString targetParentId, QString newName) {
  const JsonObject body{{"name", newName},
                        {"parentReference", JsonObject{{"driveId", targetDriveId}, {"id", targetParentId}}}};
  const GraphRequest request{.Method = "POST", .Path = ItemPath(driveId, itemId) + "/copy", .Body = PrintJson(body)};
  const QString description = "Drive " + driveId + " > Start copy item " + itemId + " to " + newName + '(' +
                              targetDriveId + " > " + targetParentId + ')';
  co_return co_await client->WrapGenericCallAsync(
      [=]() -> Task<QUrl> {
        client->LogRemoteCall("StartCopyDriveItem", description, request);
        const HttpAnswer answer = co_await client->SendAsync(request);
        if (answer.Location.isEmpty()) throw CloudException("The cloud does not tell where its copy can be followed.");
        co_return answer.Location;
      },
      description, "StartCopyDriveItemAsync");
}

Task<CloudResult<Content>> GetAppDataFileContentAsync(SharePointClient client, QString fileName) {
  return client->DownloadAsync({.Path = appDataPath(fileName)}, "Get AppData file " + fileName,
                               "GetAppDataFileContentAsync");
}

Task<CloudResult<DriveItem>> SetAppDataFileContentAsync(SharePointClient client, QString fileName, Content content) {
  return putAsync(client, appDataPath(fileName), content, "Set AppData file " + fileName, "SetAppDataFileContentAsync");
}

}  // namespace Ivra::Cloud::Core::MS
