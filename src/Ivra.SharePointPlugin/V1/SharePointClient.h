#pragma once
#include "Ivra.CloudPlugins.Core.MS/Authentication/SharePointAuthenticationBase.h"
#include "Ivra.CloudPlugins.Core.MS/Graph/GraphHttp.h"
#include "Ivra.CloudPlugins.Core/CloudClientBase.h"
#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::SharePointPlugin {

/// A text within the quotes of a call's argument: "getList('…')".
QString ODataText(const QString& text);

/// Reads a site through its own interface, "/_api/".
class SharePointClient final : public CloudClientBase, public std::enable_shared_from_this<SharePointClient> {
 public:
  SharePointClient(QUrl site, std::shared_ptr<SharePointAuthenticationBase> authenticator,
                   std::shared_ptr<Platform::INetworkStatus> network);

  /// `call` is encoded: "web/DefaultDocumentLibrary?$select=Id".
  QUrl GetApiUri(const QString& call) const;

  Task<CloudResult<Json>> GetObjectAsync(QString call, QString description, std::stop_token token = {});
  /// The entries of all pages.
  Task<CloudResult<JsonArray>> GetObjectsAsync(QString call, QString description, std::stop_token token = {});

 private:
  bool OnException(const std::exception_ptr& failure, bool canRetry) override;
  Task<Json> getAsync(QUrl address, std::stop_token token);
  Task<JsonArray> getAllAsync(QUrl address, std::stop_token token);
  Task<HttpAnswer> exchangeAsync(QUrl address, std::stop_token token);

  QUrl _site;
  std::shared_ptr<SharePointAuthenticationBase> _authenticator;
};

}  // namespace Ivra::SharePointPlugin
