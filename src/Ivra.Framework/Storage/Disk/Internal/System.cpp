#include "Ivra.Framework/Storage/Disk/Internal/System.h"

#include <dirent.h>

#include <mutex>

namespace Ivra::Framework::Disk {
namespace {

std::mutex hookGuard;
std::shared_ptr<const ChangeHook> currentHook;

}  // namespace

void SetChangeHook(ChangeHook hook) {
  const std::scoped_lock lock(hookGuard);
  currentHook = hook ? std::make_shared<const ChangeHook>(std::move(hook)) : nullptr;
}

void Announce(Change change, const FilePath& path) {
  std::unique_lock lock(hookGuard);
  const auto hook = currentHook;
  lock.unlock();
  if (hook) (*hook)(change, path);
}

void Fail(const char* verb, const FilePath& path, int error) {
  const QString message = QString("Could not %1 \"%2\": %3.").arg(verb, path.ToString(), qt_error_string(error));
  switch (error) {
    case ENOENT:
    case ENOTDIR:
      throw FileNotFoundException(message);
    case EACCES:
    case EPERM:
    case EROFS:
      throw UnauthorizedAccessException(message);
    case ENOSPC:
    case EDQUOT:
      throw DiskFullException(message);
    case EEXIST:
      throw AlreadyExistsException(path.Name() + " already exists in " + path.Parent().ToString());
    default:
      throw IOException(message);
  }
}

QByteArrayList RawNames(const FilePath& folder) {
  const std::unique_ptr<DIR, int (*)(DIR*)> listing(opendir(Native(folder).constData()), closedir);
  if (!listing) Fail("list", folder);
  QByteArrayList names;
  while (true) {
    errno = 0;
    const dirent* entry = readdir(listing.get());
    if (!entry && errno != 0) Fail("list", folder);
    if (!entry) return names;
    const std::string_view name = entry->d_name;
    if (name != "." && name != "..") names.append(entry->d_name);
  }
}

}  // namespace Ivra::Framework::Disk
