#pragma once

// Qt's private headers include a file of this name, which Debian's packages lack. This is what the one of downloads
// needs of it.
namespace QtWebEngineCore {
struct ProfileAdapterClient {
  struct DownloadItemInfo;
};
}  // namespace QtWebEngineCore
