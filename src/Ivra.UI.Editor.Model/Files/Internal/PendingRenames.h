#pragma once
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.UI.Editor.Model/Files/FileChanges.h"

namespace Ivra::UI::Editor {

/// What an action is about to do, written into the editor's bin for as long as it does it. An item and its side files
/// are renamed one after the other, and would lose each other if the program ended between them. For the pool.
class PendingRenames {
 public:
  /// Does its best: a disk that is full must not stand in the way of an undo.
  PendingRenames(FilePath bin, const std::vector<FileStep>& steps);
  PendingRenames(const PendingRenames&) = delete;
  ~PendingRenames();

  void CountStep() noexcept;

  /// See `FileChanges::FinishInterrupted`.
  static bool Finish(const FilePath& bin, const QStringList& sideFileEndings);

 private:
  FilePath _bin;
  std::optional<Disk::OpenFile> _count;
  size_t _done = 0;
};

}  // namespace Ivra::UI::Editor
