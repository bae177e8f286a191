#pragma once
#include <QString>

namespace Ivra::Sdk {

/// What may be downloaded from an address that a stranger has given. Such an address stands in no log with its query,
/// which is often a key.
struct DownloadGuard {
  /// In bytes, whatever the server announces.
  qint64 MaxSize = 0;
  /// Addresses in this computer's own networks are refused, unless this host lies in one too.
  QString TrustedHost;
};

}  // namespace Ivra::Sdk
