#pragma once
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Json/EnumNames.h"

namespace Ivra::Core {
class MetadataContainer;
}

// What an instance keeps of its playing. Menu actions write it, and the view reacts.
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

/// Whoever writes another state than the player's makes it toggle between playing and pausing.
inline constexpr char PlayerStateKey[] = "video.playerState";
inline constexpr char LoopKey[] = "video.loop";

/// A page's "video.position", stored as "01:05:00.2500000": where the film last stood still.
std::optional<Milliseconds> ReadPosition(const Core::MetadataContainer& pageData);
void WritePosition(Core::MetadataContainer& pageData, Milliseconds position);

}  // namespace Ivra::Media
