/*
 * Holds what the changing functions share: the hook called before each step, the exceptions made
 * from error numbers, the scratch items in which new content is built, and listings in raw bytes.
 * While a scratch item is being made, failures inside it are reported under the target's name,
 * which the user knows.
 */
#include "Ivra.Framework/Storage/Disk/Internal/System.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <QUuid>
#include <mutex>
#include <thread>

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/DiskRefusal.h"

namespace Ivra::Framework::Disk {
namespace {

using namespace std::string_view_literals;

// Can be caught as its storage exception or as a `DiskRefusal`.
template <class E>
struct Refused final : E, DiskRefusal {
  Refused(const QString& message, int error, const FilePath& path) : E(message), DiskRefusal{error, path} {}
};

std::mutex hookGuard;
std::shared_ptr<const ChangeHook> currentHook;

}  // namespace

void SetChangeHook(ChangeHook hook) {
  std::unique_lock lock(hookGuard);
  // Only a weak pointer stays, so the former hook lives on just in the copies that running calls
  // hold. Called from inside a hook, this would wait for itself.
  const std::weak_ptr former =
      std::exchange(currentHook, hook ? std::make_shared<const ChangeHook>(std::move(hook)) : nullptr);
  lock.unlock();
  while (!former.expired()) std::this_thread::yield();
}

void Announce(Change change, const FilePath& path) {
  std::unique_lock lock(hookGuard);
  // The copy keeps the hook alive during the call, which runs without the lock so that a hook may
  // itself change the disk.
  const auto hook = currentHook;
  lock.unlock();
  if (hook) (*hook)(change, path);
}

void Fail(const char* verb, const FilePath& failed, int error) {
  FilePath path = failed;
  if (CurrentlyMade && failed == CurrentlyMade->Scratch) path = CurrentlyMade->Target;
  // With scratch folder /a/tmp for target /a/docs, a failure at /a/tmp/b.txt names /a/docs/b.txt.
  if (const auto inside = CurrentlyMade ? failed.RelativeTo(CurrentlyMade->Scratch) : std::nullopt)
    path = CurrentlyMade->Target.Child(*inside);
  const auto say = [&](const char* key) { return Res::Format(key, path.Name(), path.Parent().ToString()); };
  const bool isReading = std::ranges::count(std::array{"open", "read", "list"}, std::string_view(verb)) > 0;

  switch (error) {
    case ENOENT:
    case ENOTDIR:
    case ENODEV:
    case ENXIO:
    case ENOTCONN:
    case ESTALE:
      throw Refused<FileNotFoundException>(say(verb == "write"sv ? "Disk.NoPlace" : "Disk.Missing"), error, path);
    case EACCES:
    case EPERM:
    case EROFS:
      throw Refused<UnauthorizedAccessException>(say(isReading ? "Disk.NoAccess" : "Disk.ReadOnly"), error, path);
    case ENOSPC:
    case EDQUOT:
      throw Refused<DiskFullException>(say("Disk.Full"), error, path);
    case EEXIST:
      throw AlreadyExistsException(say("Disk.Taken"));
    default:
      throw Refused<IOException>(
          Res::Format("Disk.Failed", path.Name(), path.Parent().ToString(), qt_error_string(error)), error, path);
  }
}

FilePath ScratchPathIn(const FilePath& folder) {
  return folder.Child(ScratchPrefix + QUuid::createUuid().toString(QUuid::Id128).left(12));
}

// Waits while another holds the lock exclusively. By then the folder may have been deleted, which
// a link count of 0 shows.
bool LockScratch(int descriptor) {
  flock(descriptor, LOCK_SH);
  struct stat facts{};
  return fstat(descriptor, &facts) != 0 || facts.st_nlink > 0;
}

// Starts again if the folder was deleted before the lock was held. The caller owns the descriptor,
// and closing it gives up the lock; it is negative if the folder could not be opened.
int CreateScratchFolder(const FilePath& path) {
  for (;;) {
    CreateFolder(path);
    const int descriptor = open(Native(path).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0 || LockScratch(descriptor)) return descriptor;
    close(descriptor);
  }
}

QByteArrayList RawNames(const FilePath& folder) {
  const std::unique_ptr<DIR, int (*)(DIR*)> listing(opendir(Native(folder).constData()), closedir);
  if (!listing) Fail("list", folder);
  QByteArrayList names;
  while (true) {
    // `readdir` gives null both at the end and on failure, and leaves `errno` alone at the end, so
    // it is cleared before each call.
    errno = 0;
    const dirent* entry = readdir(listing.get());
    if (!entry && errno != 0) Fail("list", folder);
    if (!entry) return names;
    const std::string_view name = entry->d_name;
    if (name != "." && name != "..") names.append(entry->d_name);
  }
}

}  // namespace Ivra::Framework::Disk
