/*
 * Tells export runs that were handed over from those that were not by a record: a JSON list of the
 * run's files, written beside its folder. Cleaning up deletes a run without a record at once; one
 * with a record loses its unchanged files after a week. The record holds the state that `Keep`
 * finds, so it has to be written before another program can change the files.
 */
#include "Ivra.Sdk/Export/ExportedFiles.h"

#include <QFile>
#include <set>

#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Sdk::ExportedFiles {
namespace {

constexpr int daysToKeep = 7;

/// A file as it was handed over.
struct Original {
  QString Name;
  qint64 Size = 0;
  qint64 ModifiedMs = 0;

  bool operator==(const Original&) const = default;
  static void Fields(auto& field, auto& self) {
    field("name", self.Name);
    field("size", self.Size);
    field("modified", self.ModifiedMs);
  }
};

Original factsOf(const Disk::Entry& file) { return {file.Path.Name(), file.Size, file.ModifiedMs}; }

/// Lies beside the run's folder, where no other program looks. A run without one was not handed over.
FilePath recordOf(const FilePath& run) { return run.Parent().Child(run.Name() + ".json"); }

bool isCopy(const FilePath& file) { return file.IsInside(Folder()); }

void removeIfOld(const FilePath& run) {
  const FilePath record = recordOf(run);
  const std::optional<Disk::Entry> kept = Disk::Stat(record);
  if (!kept) return Disk::Delete(run);
  // The week counts from the last writing of the record, so another `Keep` starts it anew.
  if (kept->Modified().addDays(daysToKeep) > QDateTime::currentDateTime()) return;

  const auto originals = FromJson<std::vector<Original>>(ParseJson(Disk::ReadAll(record)));
  for (const Disk::Entry& file : Disk::List(run))
    if (!file.IsFolder && std::ranges::count(originals, factsOf(file)) > 0) Disk::Delete(file.Path);
  // The record stays as long as any file does: without it, the next cleaning would delete the
  // whole run.
  if (!Disk::List(run).empty()) return;
  Disk::DeleteEmptyFolder(run);
  Disk::Delete(record);
}

}  // namespace

FilePath Folder() { return ApplicationData::TemporaryFolder() / "instanceExport"; }

void Keep(const std::vector<FilePath>& files) {
  std::set<FilePath> runs;
  for (const FilePath& file : files)
    if (isCopy(file)) runs.insert(file.Parent());
  for (const FilePath& run : runs) {
    std::vector<Original> originals;
    // Takes in the whole folder, not just the files passed in, since one record speaks for the
    // run.
    for (const Disk::Entry& file : Disk::List(run)) originals.push_back(factsOf(file));
    Disk::WriteSafely(recordOf(run), PrintJson(ToJson(originals)));
  }
}

void KeepReadOnly(const std::vector<FilePath>& files) {
  constexpr auto writing = QFile::WriteOwner | QFile::WriteUser | QFile::WriteGroup | QFile::WriteOther;
  Keep(files);
  for (const FilePath& file : files)
    if (isCopy(file)) QFile::setPermissions(file.ToString(), QFile::permissions(file.ToString()) & ~writing);
}

std::vector<FilePath> KeepForMail(std::vector<FilePath> files) {
  for (FilePath& file : files) {
    const FilePath renamed = file.Parent().Child(file.Name().replace(',', '_'));
    // "a,b.pdf" becomes "a_b.pdf". A name without a comma is its own new name, so it exists
    // already and is skipped here.
    if (!file.IsInside(ApplicationData::TemporaryFolder()) || Disk::Exists(renamed)) continue;
    Disk::Move(file, renamed, Disk::IfTaken::Fail);
    file = renamed;
  }
  // Only after renaming: a record with the old names would match none of the copies, and they
  // would never be deleted.
  Keep(files);
  return files;
}

void RemoveOldRuns() {
  if (!Disk::Exists(Folder())) return;
  for (const Disk::Entry& entry : Disk::List(Folder())) {
    // Caught for each run, so that one failure does not keep the others from being removed.
    try {
      if (entry.IsFolder) removeIfOld(entry.Path);
    } catch (const Exception&) {
      Logger("ExportedFiles").Warn("An old export stays.", std::current_exception());
    }
  }
}

}  // namespace Ivra::Sdk::ExportedFiles
