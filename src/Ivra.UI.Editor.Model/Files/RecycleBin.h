#pragma once
#include <vector>

#include "Ivra.Platform/Storage/FilePath.h"

/// The folder of a universe in which lies what an editor's actions have deleted or replaced, and what they have not put
/// in its place yet. Each editor has one of its own: see `BinOwner`. It only serves undo: nothing in it outlives the
/// editing. These wait for the disk, and so belong on the pool.
namespace Ivra::UI::Editor::RecycleBin {

/// How the names of all bins begin. Earlier versions have one in each universe, which is called just so.
inline constexpr QStringView Prefix = u"._RecycleBin";

inline bool Holds(const FilePath& path) { return path.Parent().Name().startsWith(Prefix); }

/// A name that nothing has, in a bin that exists. The extension stays, so that programs know the file.
FilePath NewPlace(const FilePath& bin, const QString& fileName);
/// What cannot be deleted is logged.
void Clear(const std::vector<FilePath>& places) noexcept;
void DeleteIfEmpty(const FilePath& bin) noexcept;

}  // namespace Ivra::UI::Editor::RecycleBin
