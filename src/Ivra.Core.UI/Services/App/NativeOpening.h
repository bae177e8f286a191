#pragma once
#include "Ivra.Framework/Storage/IIvraStoreItem.h"

// "Open with the system". Addresses and files come out of content, so neither starts a program, a script or a desktop
// entry. Neither fails: what is refused or goes wrong is logged.
namespace Ivra::Core::UI {

/// A file or folder on a disk, or the web page of one in a cloud.
Task<> OpenNativeStoreItem(std::shared_ptr<IIvraStoreItem> item);
/// A file near that store item if the text names one, else the text as an address.
Task<> OpenNativeUrl(QString url, std::shared_ptr<IIvraStoreItem> relativeTo = {});

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::OpenNativeStoreItem, Core::UI::OpenNativeUrl;
}
