#include "Ivra.Platform/Storage/DesktopFiles.h"

#include <QFile>
#include <QLibrary>
#include <QUrl>
#include <memory>

namespace Ivra::Platform {

bool IsFileAddress(const QUrl& address) {
  static const QStringList opened{"smb", "nfs", "sftp", "ftp", "dav", "davs", "mtp", "gphoto2", "afc", "archive"};
  return address.isLocalFile() || opened.contains(address.scheme());
}

/// The file managers' own library knows where programs find a share. Few need that, so no start loads it.
FilePath FindFile(const QUrl& address) {
  if (address.isLocalFile()) return FilePath::FromUrl(address);
  QLibrary gio("gio-2.0", 0);
  const auto open = reinterpret_cast<void* (*)(const char*)>(gio.resolve("g_file_new_for_uri"));
  const auto pathOf = reinterpret_cast<char* (*)(void*)>(gio.resolve("g_file_get_path"));
  const auto close = reinterpret_cast<void (*)(void*)>(gio.resolve("g_object_unref"));
  const auto free = reinterpret_cast<void (*)(void*)>(gio.resolve("g_free"));
  if (!open || !pathOf || !close || !free) return {};

  const std::unique_ptr<void, void (*)(void*)> file(open(address.toEncoded().constData()), close);
  const std::unique_ptr<char, void (*)(void*)> path(pathOf(file.get()), free);
  return path ? FilePath(QFile::decodeName(path.get())) : FilePath();
}

}  // namespace Ivra::Platform
