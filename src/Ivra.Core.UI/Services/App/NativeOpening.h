#pragma once
#include <QUrl>

#include "Ivra.Framework/Storage/IIvraStoreItem.h"

// "Open with the system". Where addresses and files come out of content, no program, script or desktop entry is
// started, and nothing fails: the user gets a notice of what is refused or goes wrong, and the log says why.
namespace Ivra::Core::UI {

/// Whether an application has taken it. Only for what does not come out of content.
Task<bool> LaunchAsync(QUrl address);

/// A file or folder on a disk, or the web page of one in a cloud.
Task<> OpenNativeStoreItem(std::shared_ptr<IIvraStoreItem> item);
/// A file near that store item if the text names one, else the text as an address.
Task<> OpenNativeUrl(QString url, std::shared_ptr<IIvraStoreItem> relativeTo = {});

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::LaunchAsync, Core::UI::OpenNativeStoreItem, Core::UI::OpenNativeUrl;
}
