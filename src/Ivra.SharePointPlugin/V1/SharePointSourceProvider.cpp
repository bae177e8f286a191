#include "Ivra.SharePointPlugin/V1/SharePointSourceProvider.h"

#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointBearerAuthentication.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Platform/NetworkStatus.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.SharePointPlugin/V1/SharePointStoreDataMapper.h"

namespace Ivra::SharePointPlugin {
namespace {

/// Each page brings folders with the files in them.
QString itemsCall(const QString& library, const JsonObject& customFields) {
  QStringList expand{"Folder", "Folder/Files", "Folder/Folders"};
  QStringList select{"Folder/Name",
                     "Folder/Title",
                     "Folder/ServerRelativeUrl",
                     "Folder/TimeCreated",
                     "Folder/TimeLastModified",
                     "Folder/UniqueId",
                     "Folder/Files/Length",
                     "Folder/Files/Name",
                     "Folder/Files/Title",
                     "Folder/Files/ServerRelativeUrl",
                     "Folder/Files/TimeCreated",
                     "Folder/Files/TimeLastModified",
                     "Folder/Files/ContentTag",
                     "Folder/Files/UniqueId",
                     "Folder/Folders/UniqueId"};
  const QString fields = "Folder/Files/ListItemAllFields";
  if (!customFields.IsEmpty()) expand << fields;
  for (const QString& name : customFields.Names()) select << ODataText(name) << fields + '/' + ODataText(name);
  return library + "/Items?$expand=" + expand.join(',') + "&$select=" + select.join(',') + "&$top=500";
}

/// Each item once, the root first. A folder names its own folders by their ids alone.
std::vector<CloudItem> listingOf(const Json& library, const JsonArray& entries, const JsonObject& customFields) {
  std::vector<CloudItem> items{CloudItemFromJsonOData(library["RootFolder"], CloudStoreItemType::Folder)};
  for (const Json& entry : entries)
    if (auto item = CloudFolderItemFromJsonOData(entry, customFields)) items.push_back(*std::move(item));
  for (size_t i = 0, folders = items.size(); i < folders; ++i)
    for (const CloudItem& child : std::vector(items[i].Children.value_or(std::vector<CloudItem>())))
      if (!child.IsFolder()) items.push_back(child);
  return items;
}

}  // namespace

SharePointSourceProvider::SharePointSourceProvider(SharePointLibrary library,
                                                   std::shared_ptr<CloudLocalStore> localStore)
    : SharePointSourceProviderBase("SharePointSourceProvider", std::move(library), std::move(localStore)),
      _client(std::make_shared<SharePointClient>(Library().Id.SiteUrl, Library().Authentication,
                                                 Resolve<Platform::INetworkStatus>())) {
  _client->LogRequests = GetSetting("LogRequests", false);
}

Task<> SharePointSourceProvider::RefreshMetadataAsync(std::shared_ptr<CloudContainerStore> store,
                                                      std::stop_token token) {
  const auto self = SharedFrom(this);
  const SharePointSourceRelativeId& id = Library().Id;
  const bool isFirst = !co_await GetLastBackgroundFullUpdateDateAsync();
  ReportStep("SharePoint.Connecting", isFirst);
  const QString selector = id.LibraryType == SharePointSourceRelativeIdType::DocumentLibrary
                               ? "web/getList('" + ODataText(id.DocumentLibraryServerRelativePath()) + "')"
                               : QString("web/DefaultDocumentLibrary");
  const auto answer = co_await _client->GetObjectAsync(
      selector + "?$select=Id,RootFolder,Name&$expand=RootFolder,RootFolder/Folders,RootFolder/Files", id.ToString(),
      token);
  const Json library = answer.GetResultOrThrow();

  ReportStep("SharePoint.Listing", isFirst);
  const auto customFields = GetSetting<JsonObject>("customFields");
  const auto entries = co_await _client->GetObjectsAsync(itemsCall(selector, customFields), id.ToString(), token);
  entries.ThrowOnError();
  std::vector<CloudItem> items = co_await RunInBackground(
      [library, all = *entries.Result, customFields] { return listingOf(library, all, customFields); });

  CloudContainer container = (co_await store->GetContainerAsync()).value_or(CloudContainer());
  container.Id = id.DocumentLibraryUrl();
  container.Name = library["Name"].ToText();
  container.RootItemId = items.front().Id;
  if (container.RootItemId.isEmpty()) throw CloudException("The site does not tell the library's folder.");
  ThrowIfStopped(token);
  co_await store->UpdateCloudContainerAsync(container);
  const size_t count = items.size();
  co_await store->ResetAllCloudItemsAsync(std::move(items));
  Log().Info(Format("{0} items updated.", count));
}

QUrl SharePointSourceProvider::GetContentDownloadUri(const CloudItem& item) const {
  const QString domain = Resolve<ISettings>()->Get(Settings::Accounts::Microsoft::SharePointDomain);
  const bool isOnline = Cloud::Core::MS::IsHostOf(Library().Id.SiteUrl.host(), domain);
  const QString path = ODataText(item.ServerRelativeUrl);
  return _client->GetApiUri(isOnline ? "web/GetFileByServerRelativePath(decodedurl='" + path + "')/$value"
                                     : "web/GetFileByServerRelativeUrl('" + path + "')/$value");
}

}  // namespace Ivra::SharePointPlugin
