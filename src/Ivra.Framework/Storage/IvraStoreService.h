#pragma once
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

// From a path to a store item: `FolderAt(ApplicationData::LocalFolder())`, `FileAt(FilePath(":/Ivra/UI/blank.png"))`.
namespace Ivra::Framework {

/// Which rules an item on a disk follows: those for the user's documents, or those for the application's own data.
enum class IvraItemImplementation { Brokered, Unbrokered, Auto };

/// Whether the path lies in the application's own data.
bool CanBeUnbrokered(const FilePath& path);

/// These do not touch the disk: the item need not exist.
std::shared_ptr<IIvraFile> FileAt(FilePath path, IvraItemImplementation implementation = IvraItemImplementation::Auto);
std::shared_ptr<IIvraFolder> FolderAt(FilePath path,
                                      IvraItemImplementation implementation = IvraItemImplementation::Auto);
/// Null for an item of no type.
std::shared_ptr<IIvraStoreItem> AsIvra(const StorageItem& item);

/// The file or folder that is there, by `AskDisk`: null also where the disk is silent, for which `TryGetItemAsync` of a
/// folder waits.
Task<std::shared_ptr<IIvraStoreItem>> AskForItemAsync(FilePath path);

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::AsIvra, Framework::AskForItemAsync, Framework::CanBeUnbrokered, Framework::FileAt, Framework::FolderAt,
    Framework::IvraItemImplementation;
}
