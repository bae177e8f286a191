#pragma once
#include "Ivra.Platform/Storage/FilePath.h"

/// Where a shared computer keeps what must not wait for its next user. Any other keeps it in the `usual` folder.
namespace Ivra::Platform::SharedComputer {

/// For what can be made again of a user's content.
FilePath UntilBoardCloses(const FilePath& usual);
/// For what outlives the program, but neither the login nor a power cut.
FilePath UntilLogout(const FilePath& usual);
/// Where that is on a shared computer.
FilePath LoginFolder();

}  // namespace Ivra::Platform::SharedComputer

namespace Ivra {
namespace SharedComputer = Platform::SharedComputer;
}
