#pragma once
#include "Ivra.Platform/Storage/FilePath.h"

/// Files as other programs name them.
namespace Ivra::Platform {

/// Also where the file manager has opened a share or a phone by itself, as in "smb://server/share/Plan.pdf".
bool IsFileAddress(const QUrl& address);
/// Where this program finds the file; empty where it can't. The desktop is asked, which may take a while.
FilePath FindFile(const QUrl& address);

}  // namespace Ivra::Platform
