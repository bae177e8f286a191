#pragma once
#include <QUrl>

#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"

namespace Ivra::BasePlugin {

struct PowerBIReport {
  QString Id;
  QString Name;
  /// The page that shows the report, to whoever has a token.
  QUrl EmbedUrl;

  static void Fields(auto& field, auto& self) {
    field("id", self.Id);
    field("name", self.Name);
    field("embedUrl", self.EmbedUrl);
  }
};

/// The reports of the signed-in user's own workspace.
class PowerBIService final : public std::enable_shared_from_this<PowerBIService> {
 public:
  /// The signed-in user's: the same for all requests with that key until shortly before it expires. Never store or log
  /// it. Empty where the user does not sign in; fails where nobody can.
  Task<QString> GetAccountAccessTokenAsync(QString key, MSAccountUIMode mode, bool forceRefresh = false);
  /// Fails in the user's words; none are no failure. A refused token is renewed once.
  Task<std::vector<PowerBIReport>> GetReportsAsync(QString key, MSAccountUIMode mode = MSAccountUIMode::Auto);

 private:
  QMap<QString, MSAccountToken> _tokens;
};

}  // namespace Ivra::BasePlugin
