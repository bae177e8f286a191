#include "Ivra.Framework/Storage/Disk/FreeSpace.h"

#include <atomic>
#include <filesystem>

namespace Ivra::Framework::Disk {
namespace {

constexpr qint64 nothing = -1;
std::atomic<qint64> pretended = nothing;

}  // namespace

std::optional<qint64> FreeSpace(const FilePath& folder) {
  if (const qint64 bytes = pretended; bytes != nothing) return bytes;
  std::error_code unknown;  // Not by Qt, which knows only the disks in the table of mounts.
  const auto disk = std::filesystem::space(folder.ToString().toStdString(), unknown);
  return unknown ? std::nullopt : std::optional(static_cast<qint64>(disk.available));
}

void PretendFreeSpace(std::optional<qint64> bytes) { pretended = bytes.value_or(nothing); }

}  // namespace Ivra::Framework::Disk
