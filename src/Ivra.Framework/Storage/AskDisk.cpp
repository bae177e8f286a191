/*
 * Runs looks at the disk under a time limit and remembers those that overran it. While such a look
 * still waits, others at or below its place fail at once instead of tying up more work, until it
 * ends or another drive is mounted there. The presence checks build on this.
 */
#include "Ivra.Framework/Storage/AskDisk.h"

#include "Ivra.Framework/Core/Async/HomeTurns.h"
#include "Ivra.Framework/Core/Async/ResultOr.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"

namespace Ivra::Framework {
namespace Internal {
namespace {

struct Unanswered {
  FilePath Place;
  Task<> Look;
  quint64 Drive;

  /// Another share may have been mounted there, while this look waits for the old one.
  bool IsOver() const { return Look.IsDone() || Disk::DriveOf(Place) != Drive; }
};

}  // namespace

Task<> AskDisk(FilePath place, std::function<void()> look, Milliseconds limit) {
  static std::vector<Unanswered> unanswered;
  std::erase_if(unanswered, &Unanswered::IsOver);
  const auto isAbove = [&](const Unanswered& each) { return place.IsWithin(each.Place); };
  if (std::ranges::none_of(unanswered, isAbove)) {
    const Task<> asking = RunUrgently(std::move(look));
    // What this wait ends with is dropped: the next line goes by the look itself, and awaiting it
    // again passes on its own failure.
    co_await FailureOf(WithTimeout(asking, limit, {}));
    if (asking.IsDone()) co_return co_await asking;
    unanswered.emplace_back(place, asking, Disk::DriveOf(place));
  }
  throw TimeoutException("\"" + place.ToString() + "\" does not answer.");
}

}  // namespace Internal

Task<Presence> LookForAsync(FilePath place, FilePath top) {
  const auto look = [place, above = top.IsEmpty() ? place.Parent() : top] {
    if (Disk::Exists(place)) return Presence::There;
    return Disk::Exists(above) && !Disk::List(above).empty() ? Presence::Deleted : Presence::OutOfReach;
  };
  // Asked under `top` where there is one, so that a look which overruns is remembered for all that
  // lies below that folder.
  return ResultOr(AskDisk(top.IsEmpty() ? place : top, look), Presence::OutOfReach);
}

Task<bool> IsThereAsync(std::shared_ptr<IIvraFolder> folder) {
  const std::optional<FilePath> path = folder->DiskPath();
  co_return !path || co_await LookForAsync(*path) == Presence::There;
}

}  // namespace Ivra::Framework
