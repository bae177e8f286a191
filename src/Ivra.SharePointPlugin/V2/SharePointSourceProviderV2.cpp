#include "Ivra.SharePointPlugin/V2/SharePointSourceProviderV2.h"

#include "Ivra.CloudPlugins.Core.MS/Graph/GraphException.h"
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointDataMapper.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.SharePointPlugin/V2/SharePointClientRestV2.h"

namespace Ivra::SharePointPlugin {
namespace {

using namespace Cloud::Core::MS;

constexpr int DefaultFullRefreshDays = 7;
constexpr int Gone = 410;

}  // namespace

SharePointSourceProviderV2::SharePointSourceProviderV2(SharePointLibrary library,
                                                       std::shared_ptr<CloudLocalStore> localStore)
    : SharePointSourceProviderBase("SharePointSourceProviderV2", std::move(library), std::move(localStore)),
      _client(std::make_shared<SharePointClientRestV2>(Library().Id.SiteUrl, Library().Authentication,
                                                       Library().Id.DocumentLibraryUrl())) {
  _client->LogRequests = GetSetting("LogRequests", false);
}

Task<Drive> SharePointSourceProviderV2::findDriveAsync(std::stop_token token) {
  const auto self = SharedFrom(this);
  const SharePointSourceRelativeId& id = Library().Id;
  const Site site = (co_await GetSiteByUriAsync(_client, id.SiteUrl, token)).GetResultOrThrow();
  const QString name = QUrl::fromPercentEncoding(id.DocumentLibraryName.toUtf8());
  const auto drive = id.LibraryType == SharePointSourceRelativeIdType::DocumentLibrary
                         ? co_await GetSiteDriveByNameAsync(_client, site.Id, name, token)
                         : co_await GetSiteDefaultDriveAsync(_client, site.Id, token);
  co_return drive.GetResultOrThrow();
}

Task<> SharePointSourceProviderV2::RefreshMetadataAsync(std::shared_ptr<CloudContainerStore> store,
                                                        std::stop_token token) {
  const auto self = SharedFrom(this);
  const bool isFirst = !co_await GetLastBackgroundFullUpdateDateAsync();
  ReportStep("SharePoint.Connecting", isFirst);
  const Drive drive = co_await findDriveAsync(token);
  const QString rootId =
      drive.Root ? drive.Root->Id : (co_await GetDriveRootAsync(_client, drive.Id, token)).GetResultOrThrow().Id;

  ReportStep("SharePoint.Listing", isFirst);
  const auto known = co_await store->GetCloudItemWithChildrenByIdAsync(rootId);
  const auto container = co_await store->GetContainerAsync();
  const auto last = container ? container->LastBackgroundMetadataUpdateDate : std::nullopt;
  const int days = GetSetting("forceFullRefreshMetadataIntervalInDays", DefaultFullRefreshDays);
  const bool isTooOld = last && Clock::Current().Now() > last->addDays(days);
  QString deltaToken = known && !isTooOld ? GetDeltaToken(*known) : QString();
  if (!deltaToken.isEmpty())
    Log().Info("Get all items modifications based on previous delta token");
  else
    Log().Info(isTooOld ? Format("Get all items ignoring delta (no update since more than {0} days.)", days)
                        : "Get all items (initial delta)");

  const auto asked = store->Now();
  auto feed = co_await _client->GetDriveItemDeltaAsync(drive.Id, rootId, deltaToken, token);
  if (GraphStatusCode(feed) == Gone && !deltaToken.isEmpty()) {
    Log().Info("Delta token is not valid anymore (410 Gone), get all items without delta.");
    deltaToken.clear();
    feed = co_await _client->GetDriveItemDeltaAsync(drive.Id, rootId, deltaToken, token);
  }
  feed.ThrowOnError();
  auto items = co_await RunInBackground(
      [page = *std::move(feed.Result), id = drive.Id, rootId, known] { return ToData(page, id, rootId, known); });
  ThrowIfStopped(token);
  const size_t count = items.size();
  co_await store->UpdateCloudContainerAsync(ToData(drive, rootId));
  co_await (deltaToken.isEmpty() ? store->ResyncCloudItemsAsync({}, std::move(items), asked)
                                 : store->DeltaCloudItemsAsync(std::move(items), asked));
  Log().Info(Format("{0} item(s) updated.", count));
}

QUrl SharePointSourceProviderV2::GetContentDownloadUri(const CloudItem& item) const {
  return _client->GetContentRequestUri(item.ContainerId, item.Id);
}

Task<CloudResult<QUrl>> SharePointSourceProviderV2::GetAuthenticatedDownloadUriAsync(
    std::shared_ptr<IvraCloudFile> file) {
  return _client->GetPublicContentDownloadUriAsync(file->ContainerId(), file->Record().Id);
}

Task<CloudResult<QImage>> SharePointSourceProviderV2::GetFileThumbnailAsync(std::shared_ptr<IvraCloudFile> file) {
  return GetThumbnailPictureAsync(_client, file->ContainerId(), file->Record().Id);
}

}  // namespace Ivra::SharePointPlugin
