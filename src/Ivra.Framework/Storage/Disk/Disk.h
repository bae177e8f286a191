#pragma once
#include <QDateTime>
#include <functional>
#include <stop_token>
#include <vector>

#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/Storage/StorageOptions.h"
#include "Ivra.Platform/Storage/FilePath.h"

/// The one engine under all files and folders on a disk: plain functions that wait for it, and so belong on the pool.
/// They take paths as spelled; `Find` and `Resolve` give the spelling. Failures are `IOException`s that name the path.
namespace Ivra::Framework::Disk {

class OpenFile;

/// The facts of a file or folder at one moment. A link has those of its target.
struct Entry {
  FilePath Path;
  bool IsFolder = false;
  bool IsReadOnly = false;
  qint64 Size = 0;
  qint64 CreatedMs = 0;  ///< Since 1970: a listing cannot afford a `QDateTime` for each.
  qint64 ModifiedMs = 0;
  std::pair<quint64, quint64> Identity;  ///< The same under every path that leads to the item.

  QDateTime Created() const { return QDateTime::fromMSecsSinceEpoch(CreatedMs); }
  QDateTime Modified() const { return QDateTime::fromMSecsSinceEpoch(ModifiedMs); }
};

// Looking

/// Nothing where there is neither a file nor a folder.
std::optional<Entry> Stat(const FilePath& path);
inline bool Exists(const FilePath& path) { return Stat(path).has_value(); }

/// The files and folders in it, hidden ones too, sorted by name whatever its letter case.
/// Links that loop are skipped and logged.
std::vector<Entry> List(const FilePath& folder);
/// All below it, each folder before its content.
std::vector<Entry> ListDeep(const FilePath& folder, const std::stop_token& token = {});

/// What `List` names, sorted, without a look at each: that takes long for many. Has links that lead nowhere, too.
QStringList Names(const FilePath& folder);

/// How many names in it and below no list has, since they are not in UTF-8: those of an old archive.
qsizetype CountUnreadableNames(const FilePath& folder);

/// Each name of `relative` as it is spelled, or else in any letter case. Never leads out of the folder.
std::optional<Entry> Find(const FilePath& folder, const QString& relative);
/// Where `relative` is, or would be: in the disk's spelling as far as it exists.
/// `ArgumentException` for one that leads out of the folder.
FilePath Resolve(const FilePath& folder, const QString& relative);

/// The path itself if nothing has its name in any letter case, else the first free one of "a (1).txt", "a (2).txt"…
FilePath UniquePath(const FilePath& wanted, bool isFolder, const QString& pattern = "{0} ({1})");

/// The path without any links on the way. Empty where there is nothing.
FilePath Canonical(const FilePath& path);
/// Whether both lead to one name in one folder, by whatever links and letter case.
bool IsSamePlace(const FilePath& a, const FilePath& b);

QByteArray ReadAll(const FilePath& file);

// Changing

/// With the folders above it. One that is there already is no failure.
void CreateFolder(const FilePath& folder);

/// Writes beside the file, flushes, and renames over it: whatever happens, the file is whole, old or new.
void WriteSafely(const FilePath& file, QByteArrayView contents);
void WriteSafely(const FilePath& file, const std::function<void(OpenFile&)>& write);

/// Makes a file's content, or a folder's list of names, survive a power cut. Already gone is no failure.
void Flush(const FilePath& path);

/// What to do where the target is taken.
enum class IfTaken {
  Fail,     ///< With `AlreadyExistsException`.
  Replace,  ///< The old item goes only when the new is whole and flushed.
  Merge,    ///< Folders are joined, and files replaced.
};

/// An empty folder, in a folder that exists. It does not merge, and replaces no file.
void CreateNewFolder(const FilePath& folder, IfTaken ifTaken);

/// For a name that should be free: the file appears whole or not at all. It is not flushed, unless `write` does so.
void WriteNew(const FilePath& file, const std::function<void(OpenFile&)>& write);

/// Both are called on the copying thread. What they throw ends the copy.
struct CopyProgress {
  std::function<void(const Entry& file)> BeforeFile;
  std::function<void(qint64 copied, qint64 total)> OnBytes;
};

/// Of a file or a folder. The target appears whole or not at all; a merge does so file by file.
/// Refuses to copy an item onto or into itself.
void Copy(const FilePath& from, const FilePath& to, IfTaken ifTaken, const std::stop_token& token = {},
          const CopyProgress& progress = {});

/// Renames; across drives it copies, then deletes. Onto itself it changes nothing; into itself it is refused.
/// It does not merge. Stopped while it copies, it changes nothing.
void Move(const FilePath& from, const FilePath& to, IfTaken ifTaken, const std::stop_token& token = {});

/// A folder goes with all that it holds, a link without its target. Already gone is no failure.
void Delete(const FilePath& path);
/// Fails unless it is empty.
void DeleteEmptyFolder(const FilePath& folder);
/// Into the desktop's waste bin; for good where there is none.
void Recycle(const FilePath& path);

}  // namespace Ivra::Framework::Disk

namespace Ivra {
namespace Disk = Framework::Disk;
}
