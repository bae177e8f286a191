#pragma once
#include <vector>

#include "Ivra.Platform/Storage/FilePath.h"

/// The files that exports write for others: each run has a folder of its own. All functions are for the pool.
namespace Ivra::Sdk::ExportedFiles {

/// The folder of all runs.
FilePath Folder();

/// Call it before another program gets the files: their runs then outlive the next starts, for a week. Does nothing
/// for files that lie elsewhere.
void Keep(const std::vector<FilePath>& files);
/// The same, and the other program cannot write into them: it asks its user where to save.
void KeepReadOnly(const std::vector<FilePath>& files);
/// As `Keep`, for an email program, which then gets what this returns: Thunderbird ends a file's name at a comma, so
/// copies lose theirs.
std::vector<FilePath> KeepForMail(std::vector<FilePath> files);

/// Deletes the runs that nobody needs any longer. What others have changed in a kept one, or added to it, stays for
/// good.
void RemoveOldRuns();

}  // namespace Ivra::Sdk::ExportedFiles

namespace Ivra {
namespace ExportedFiles = Sdk::ExportedFiles;
}
