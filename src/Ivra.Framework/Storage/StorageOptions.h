#pragma once

namespace Ivra::Framework {

enum class NameCollisionOption { GenerateUniqueName, ReplaceExisting, FailIfExists };
enum class CreationCollisionOption { GenerateUniqueName, ReplaceExisting, FailIfExists, OpenIfExists };

enum class StorageDeleteOption {
  Default,  ///< May go to the desktop's waste bin.
  PermanentDelete,
};

enum class FileAccessMode { Read, ReadWrite };
enum class UnicodeEncoding { Utf8, Utf16LE, Utf16BE };

/// What a folder's option means for a file that is copied with it: merging folders replaces files.
constexpr NameCollisionOption ToNameCollisionOption(CreationCollisionOption option) {
  return option == CreationCollisionOption::OpenIfExists ? NameCollisionOption::ReplaceExisting
                                                         : static_cast<NameCollisionOption>(option);
}

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::CreationCollisionOption, Framework::FileAccessMode, Framework::NameCollisionOption,
    Framework::StorageDeleteOption, Framework::UnicodeEncoding;
}
