#pragma once
#include <sys/stat.h>

#include <QByteArrayList>
#include <cerrno>

#include "Ivra.Framework/Storage/Disk/ChangeHook.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"

// What the engine's files share about the operating system.
namespace Ivra::Framework::Disk {

inline QByteArray Native(const FilePath& path) { return path.ToString().toUtf8(); }

/// What this thread builds under a scratch name. Its failures tell of the target: that is what the user knows.
struct InTheMaking {
  FilePath Scratch;
  FilePath Target;
};
inline thread_local const InTheMaking* CurrentlyMade = nullptr;

/// Throws the exception that fits the error number, in the user's words. `verb` is what was tried: "write", "read".
[[noreturn]] void Fail(const char* verb, const FilePath& path, int error = errno);

/// Tells the hook of the step that comes next.
void Announce(Change change, const FilePath& path);

/// The names in a folder as the system spells them, in no order, those of unfinished work too.
QByteArrayList RawNames(const FilePath& folder);

/// Begins the name of a file or folder that is still being written. Listings leave such names out.
inline constexpr char ScratchPrefix[] = ".~kova-";
/// A free one.
FilePath ScratchPathIn(const FilePath& folder);
/// Makes it known that a new scratch file or folder is in use, for as long as the descriptor is open.
/// False where a sweep was quicker, and it is gone.
bool LockScratch(int descriptor);
/// Gives the descriptor that keeps a sweep away, or -1 where the drive has none.
int CreateScratchFolder(const FilePath& path);

}  // namespace Ivra::Framework::Disk
