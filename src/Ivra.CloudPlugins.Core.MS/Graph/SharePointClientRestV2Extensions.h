#pragma once
#include <QImage>

#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointClientRestV2Base.h"
#include "Ivra.CloudPlugins.Core/Items/IIvraCloudItemProvider.h"

/// The operations on drives, sites and groups. Lists of sites and drives are those of the answer's first page.
namespace Ivra::Cloud::Core::MS {

using SharePointClient = std::shared_ptr<SharePointClientRestV2Base>;
using Content = std::shared_ptr<ByteStream>;

// Drives, with their root, and sites

Task<CloudResult<Drive>> GetDriveAsync(SharePointClient client, QString driveId, std::stop_token token = {});
Task<CloudResult<DriveItem>> GetDriveRootAsync(SharePointClient client, QString driveId, std::stop_token token = {});
Task<CloudResult<Drive>> GetMeDefaultDriveAsync(SharePointClient client, std::stop_token token = {});
Task<CloudResult<Drive>> GetSiteDefaultDriveAsync(SharePointClient client, QString siteId, std::stop_token token = {});
Task<CloudResult<std::vector<Drive>>> GetSiteDrivesAsync(SharePointClient client, QString siteId,
                                                         std::stop_token token = {});
/// In any letter case. Fails where the site has none of that name.
Task<CloudResult<Drive>> GetSiteDriveByNameAsync(SharePointClient client, QString siteId, QString name,
                                                 std::stop_token token = {});
Task<CloudResult<Site>> GetSiteByUriAsync(SharePointClient client, QUrl siteAddress, std::stop_token token = {});
Task<CloudResult<std::vector<Site>>> SearchSitesAsync(SharePointClient client, QString text,
                                                      std::stop_token token = {});
Task<CloudResult<Site>> GetGroupRootSiteAsync(SharePointClient client, QString groupId, std::stop_token token = {});
/// Without its root.
Task<CloudResult<Drive>> GetGroupDefaultDriveAsync(SharePointClient client, QString groupId,
                                                   std::stop_token token = {});
Task<CloudResult<DriveItem>> GetGroupItemWithPathAsync(SharePointClient client, QString groupId, QString path,
                                                       std::stop_token token = {});
/// Of the signed-in user, who may have none.
Task<CloudResult<std::optional<Organization>>> GetFirstOrganizationAsync(SharePointClient client,
                                                                         std::stop_token token = {});

// Files and folders

Task<CloudResult<DriveItem>> GetDriveItemWithChildrenAsync(SharePointClient client, QString driveId, QString itemId);
Task<CloudResult<Content>> GetLargeThumbnailAsync(SharePointClient client, QString driveId, QString itemId);
/// The same as a picture.
Task<CloudResult<QImage>> GetThumbnailPictureAsync(SharePointClient client, QString driveId, QString itemId);
/// Converted where a format is given.
Task<CloudResult<Content>> GetDriveItemContentAsync(SharePointClient client, QString driveId, QString itemId,
                                                    QString format = {});
/// For small files, in one request. With a `version`, which is an `ETag`, both uploads replace that alone: a session
/// sees to it when it begins.
Task<CloudResult<DriveItem>> PutFileContentAsync(SharePointClient client, QString driveId, QString folderId,
                                                 QString fileName, Content content,
                                                 ConflictBehavior conflict = ConflictBehavior::Replace,
                                                 QString version = {});
Task<CloudResult<UploadSession>> CreateUploadFileSessionAsync(SharePointClient client, QString driveId,
                                                              QString folderId, QString fileName,
                                                              ConflictBehavior conflict, QString version = {});
Task<CloudResult<DriveItem>> AddFolderAsync(SharePointClient client, QString driveId, QString parentId, QString name,
                                            ConflictBehavior conflict);
Task<CloudResult<DriveItem>> RenameDriveItemAsync(SharePointClient client, QString driveId, QString itemId,
                                                  QString newName);
/// Already gone is no failure.
Task<CloudResponse> DeleteDriveItemAsync(SharePointClient client, QString driveId, QString itemId);
/// Gives the address that tells how the copy is getting on: see `PollForOperationCompletionAsync`.
Task<CloudResult<QUrl>> StartCopyDriveItemAsync(SharePointClient client, QString driveId, QString itemId,
                                                QString targetDriveId, QString targetParentId, QString newName);

// The application's own files in the signed-in user's drive

Task<CloudResult<Content>> GetAppDataFileContentAsync(SharePointClient client, QString fileName);
Task<CloudResult<DriveItem>> SetAppDataFileContentAsync(SharePointClient client, QString fileName, Content content);

}  // namespace Ivra::Cloud::Core::MS
