#pragma once
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Platform {

enum class StorageItemTypes { None, File, Folder };

/// A file or folder as the desktop hands it over and takes it: in a picker, a drop, the clipboard.
struct StorageItem {
  FilePath Path;
  StorageItemTypes Type = StorageItemTypes::None;

  bool operator==(const StorageItem&) const = default;
};

struct StorageFile : StorageItem {
  explicit StorageFile(FilePath path) : StorageItem{std::move(path), StorageItemTypes::File} {}
};

struct StorageFolder : StorageItem {
  explicit StorageFolder(FilePath path) : StorageItem{std::move(path), StorageItemTypes::Folder} {}
};

}  // namespace Ivra::Platform

namespace Ivra {
using Platform::StorageFile, Platform::StorageFolder, Platform::StorageItem, Platform::StorageItemTypes;
}
