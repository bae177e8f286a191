#pragma once
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Json/EnumNames.h"

namespace Ivra::Core {
class MetadataContainer;
}
namespace Ivra::Sdk {
class IWorkspaceItemInstance;
}

// What an instance's data says about playing. Menu actions write it, and the view reacts.
namespace Ivra::Media {

enum class PlayerState { None, Paused, TimestampReached, PlaylistBreak, Playing, Ended, Error };

constexpr auto NamesOf(PlayerState) {
  using enum PlayerState;
  return EnumNames<PlayerState>({{None, "None"},
                                 {Paused, "Paused"},
                                 {TimestampReached, "TimestampReached"},
                                 {PlaylistBreak, "PlaylistBreak"},
                                 {Playing, "Playing"},
                                 {Ended, "Ended"},
                                 {Error, "Error"}});
}

/// The key under which the player keeps its state. Whoever writes another state there makes the player toggle between
/// playing and pausing.
inline constexpr char PlayerStateKey[] = "video.playerState";
inline constexpr char LoopKey[] = "video.loop";

/// A page's "video.position", stored as "01:05:00.2500000": where the film last stood still.
std::optional<Milliseconds> ReadPosition(const Core::MetadataContainer& pageData);
void WritePosition(Core::MetadataContainer& pageData, Milliseconds position);
// The same for the instance's current page.
std::optional<Milliseconds> StoredPosition(const Sdk::IWorkspaceItemInstance& instance);
void StorePosition(Sdk::IWorkspaceItemInstance& instance, Milliseconds position);

}  // namespace Ivra::Media
