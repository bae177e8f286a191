#pragma once
#include <sys/stat.h>

#include <QByteArrayList>
#include <cerrno>

#include "Ivra.Framework/Storage/Disk/ChangeHook.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"

// What the engine's files share about the operating system.
namespace Ivra::Framework::Disk {

inline QByteArray Native(const FilePath& path) { return path.ToString().toUtf8(); }

/// Throws the exception that fits the error number: "Could not `verb` "path": why."
[[noreturn]] void Fail(const char* verb, const FilePath& path, int error = errno);

/// Tells the hook of the step that comes next.
void Announce(Change change, const FilePath& path);

/// The names in a folder as the system spells them, in no order, those of unfinished work too.
QByteArrayList RawNames(const FilePath& folder);

/// Begins the name of a file or folder that is still being written. Listings leave such names out.
inline constexpr char ScratchPrefix[] = ".~kova-";

}  // namespace Ivra::Framework::Disk
