#pragma once

#include "Ivra.Core.UI/Model/Import/MissingFile.h"

/// What stored projects lack, and where that lay. It is kept in the user's own profile: a package may be a stranger's,
/// and could name any file of the reader's. For the pool.
namespace Ivra::Core::UI::MissingFiles {

/// `pagesId` is the project's, and tells it from another that has come to that folder since.
void Write(const FilePath& projectFolder, const QString& pagesId, const std::vector<MissingFile>& files);
/// Fails where the record cannot be read, which must not be replaced then.
std::vector<MissingFile> Read(const FilePath& projectFolder, const QString& pagesId);
/// A project's folder has another name now, and so have the files in it that other projects lack. A failure is only
/// logged.
void Follow(const FilePath& formerFolder, const FilePath& projectFolder);

}  // namespace Ivra::Core::UI::MissingFiles
