#pragma once
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework::Disk {

/// Tells the drives apart: the same for all that lies on one, until another is mounted there. It never waits for a
/// drive that has fallen silent, since it asks only the system's table of mounts, and reads only the links on the
/// system's drive and on `OwnDrive`.
quint64 DriveOf(const FilePath& path);

/// Where the program keeps its own data.
quint64 OwnDrive();

/// The folders on which drives are mounted, sorted.
QList<FilePath> MountPoints();

}  // namespace Ivra::Framework::Disk
