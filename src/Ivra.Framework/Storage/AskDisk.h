#pragma once
#include <memory>
#include <optional>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework {

class IIvraFolder;

namespace Internal {
Task<> AskDisk(FilePath place, std::function<void()> look, Milliseconds limit);
}

/// `RunInBackground` for a look at a place whose disk may never answer, as a share whose server is gone. It holds up no
/// other work, and fails with a `TimeoutException`: at once where an earlier look there, or above, still waits. A disk
/// that sleeps needs some seconds.
template <class Look>
Task<std::invoke_result_t<Look&>> AskDisk(FilePath place, Look look, Milliseconds limit = 10s) {
  const auto answer = std::make_shared<std::optional<std::invoke_result_t<Look&>>>();
  co_await Internal::AskDisk(place, [=] { answer->emplace(look()); }, limit);
  co_return std::move(**answer);
}

enum class Presence { There, Deleted, OutOfReach };

/// Whether something is at that place, by `AskDisk`. `top` is a folder above, by default the next one, on which a drive
/// may be mounted: while that is away, or empty as the place of a drive that was pulled, nothing counts as deleted.
Task<Presence> LookForAsync(FilePath place, FilePath top = {});
/// Whether the folder answers, and is still there. In a cloud, always.
Task<bool> IsThereAsync(std::shared_ptr<IIvraFolder> folder);

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::AskDisk, Framework::IsThereAsync, Framework::LookForAsync, Framework::Presence;
}
