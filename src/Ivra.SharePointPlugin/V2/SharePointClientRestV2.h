#pragma once
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointClientRestV2Base.h"

namespace Ivra::SharePointPlugin {

/// A site's own drives, by the protocol of Microsoft Graph.
class SharePointClientRestV2 final : public SharePointClientRestV2Base {
 public:
  /// `label` names it in the log.
  SharePointClientRestV2(const QUrl& site, std::shared_ptr<SharePointAuthenticationBase> authenticator,
                         const QString& label);

 private:
  QString DeltaCall(const QString& deltaToken) const override;
};

}  // namespace Ivra::SharePointPlugin
