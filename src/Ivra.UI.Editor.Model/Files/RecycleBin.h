#pragma once
#include <vector>

#include "Ivra.Platform/Storage/FilePath.h"

/// The folder of a universe in which lies what an action has deleted or replaced, and what it has not put in its place
/// yet. It only serves undo: nothing in it outlives the editing. These wait for the disk, and so belong on the pool.
namespace Ivra::UI::Editor::RecycleBin {

inline constexpr QStringView Name = u"._RecycleBin";

inline bool Holds(const FilePath& path) { return path.Parent().Name() == Name; }

/// A name that nothing has, in a bin that exists. The extension stays, so that programs know the file.
FilePath NewPlace(const FilePath& universe, const QString& fileName);
/// What cannot be deleted is logged.
void Clear(const std::vector<FilePath>& places) noexcept;
/// The bin itself, if nothing is left in it.
void DeleteIfEmpty(const FilePath& universe) noexcept;
/// With all that lies in it. A link goes without its target.
void Delete(const FilePath& universe);

}  // namespace Ivra::UI::Editor::RecycleBin
