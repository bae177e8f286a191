#pragma once
#include <optional>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework::Disk {

/// How many bytes this user can still write to the folder's disk. Nothing where that can't be told.
std::optional<qint64> FreeSpace(const FilePath& folder);

/// For tests: every disk claims to have so many. Nothing ends that.
void PretendFreeSpace(std::optional<qint64> bytes);

}  // namespace Ivra::Framework::Disk
