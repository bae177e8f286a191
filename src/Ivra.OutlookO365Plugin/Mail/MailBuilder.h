#pragma once
#include "Ivra.OutlookO365Plugin/Mail/Message.h"
#include "Ivra.Sdk/Export/IExportContext.h"

namespace Ivra::OutlookO365Plugin {

/// All attachments of a mail together: the service takes no more.
inline constexpr qint64 LargestMail = 150'000'000;

/// A mail with all items that can leave as files, and with the picture of the board where that is wanted.
/// Fails as soon as one of them cannot be made, or once they are too large.
Task<Message> BuildMailAsync(std::shared_ptr<IExportContext> context);

}  // namespace Ivra::OutlookO365Plugin
