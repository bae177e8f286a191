#pragma once
#include <QNetworkAccessManager>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"

namespace Ivra::BasePlugin {

/// The answer to a page's request, as the page gets it.
struct HTTPResponseCallback {
  /// The page's function that gets this.
  QString FunctionName;
  /// The answer's own status, whatever it is; or "405" without a method, "400" for an address or headers that are none,
  /// "403" for an address that the item may not reach, "---" where no answer came, and "500" where none could be read.
  QString StatusCode;
  std::optional<QMap<QString, QString>> Headers;
  std::optional<QString> Content;

  static void Fields(auto& field, auto& self) {
    field("FunctionName", self.FunctionName);
    field("StatusCode", self.StatusCode);
    field("Headers", self.Headers);
    field("Content", self.Content);
  }
};

/// Sends requests for the pages of one item, to the addresses that the item's metadata allows. It has none of the
/// user's sign-ins.
class HTTPProxy final : public std::enable_shared_from_this<HTTPProxy> {
 public:
  static constexpr qint64 LargestAnswer = 50 * 1000 * 1000;

  /// Each call that returns leads to one `ResponseReceived`, perhaps at once. Fails for a method that cannot be one.
  void SendHTTPRequest(const QString& method, const QString& url, const QString& headersJson, const QString& content,
                       const QString& functionName);
  /// Each is an address, which allows all in its folder, or a bare host, which stands for plain HTTP. What is neither
  /// is left out.
  void AddWhiteList(const QStringList& hosts);

  /// Tells whether the pages may reach a server ("192.168.1.1:8080") that the list allows. Without this, they may.
  std::function<Task<bool>(QString server)> Ask;

  Event<HTTPResponseCallback> ResponseReceived;

 private:
  struct Request;
  bool isAllowed(const QUrl& address) const;
  Task<> sendAsync(Request request, HTTPResponseCallback answer);

  QList<QUrl> _allowed;
};

}  // namespace Ivra::BasePlugin
