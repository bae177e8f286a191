#include "Ivra.Core.UI/Storage/Internal/SharedFileCopies.h"

#include <filesystem>

#include "Ivra.Core.UI/Storage/Internal/ProjectFolders.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Subscription.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Ivra.Framework/Storage/Disk/FreeSpace.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/ReadDisk.h"
#include "Ivra.Platform/Environment.h"

namespace Ivra::Core::UI {
namespace {

constexpr qint64 LargestCopy = 64 << 20;

/// A shared computer's sessions lie in memory, of which there is less.
qint64 roomForBackups() { return Platform::Environment::IsSharedComputer() ? 128 << 20 : 1 << 30; }

/// False where it is too late: what lies at `to` may be of an earlier file of that name.
bool copyIfShared(const FilePath& from, const FilePath& to, const std::stop_token& token) {
  ThrowIfStopped(token);
  const std::optional<Disk::Entry> file = Disk::Stat(from), copy = Disk::Stat(to);
  if (!file) return false;
  if (copy && copy->Size == file->Size && copy->ModifiedMs == file->ModifiedMs) return true;  // From before a recovery.
  Disk::Delete(to);
  Disk::CreateFolder(to.Parent());
  // A second name takes no room. Some file systems have none, and a shared computer's sessions lie on another.
  if (Disk::DriveOf(Disk::Canonical(from)) == Disk::OwnDrive()) {
    std::error_code refusal;
    std::filesystem::create_hard_link(from.ToString().toStdString(), to.ToString().toStdString(), refusal);
    return true;
  }
  if (file->Size > LargestCopy) return true;
  if (Disk::FreeSpace(to.Parent()).value_or(0) < roomForBackups() + file->Size) return true;
  Disk::Copy(from, to, Disk::IfTaken::Fail, token);
  return true;
}

}  // namespace

Task<> SharedFileCopies::KeepAsync(Files files) {
  const auto self = shared_from_this();
  const std::stop_token token = _end.get_token();
  if (std::exchange(_isAtWork, true)) co_return;
  for (const auto& [name, file] : files.asKeyValueRange()) {
    const std::optional<FilePath> path = file->DiskPath();
    if (!path || _known.value(name).lock() == file) continue;
    const auto copying =
        ReadDisk(*path, [token, from = *path, to = _folder / name] { return copyIfShared(from, to, token); });
    const std::exception_ptr failure = co_await FailureOf(copying);
    if (token.stop_requested()) co_return;
    if (failure)
      ProjectFolders::logger.Warn("Could not keep a copy of " + path->ToString(), failure);
    else if (copying.Result())
      _known.insert(name, file);
  }
  _isAtWork = false;
}

Task<> SharedFileCopies::DeleteAsync(QStringList names) {
  for (const QString& name : names) _known.remove(name);
  return RunInBackground([names, folder = _folder] {
    for (const QString& name : names) Disk::Delete(folder / name);
  });
}

Task<std::shared_ptr<IIvraFile>> SharedFileCopies::FindAsync(QString name, std::shared_ptr<IIvraFile> file) const {
  const bool isOfIt = !file || _known.value(name).lock() == file;
  co_return isOfIt ? co_await FolderAt(_folder)->TryGetFileAsync(name) : nullptr;
}

}  // namespace Ivra::Core::UI
