#pragma once
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointClientRestV2Base.h"

namespace Ivra::Office365Plugin {

/// Microsoft Graph, by the account of the user.
class O365Client final : public SharePointClientRestV2Base {
 public:
  O365Client();
};

}  // namespace Ivra::Office365Plugin
