#pragma once
#include <set>

#include "Ivra.UI.Editor.Model/Files/FileChanges.h"

namespace Ivra::UI::Editor {

/// Those of the items that have this stem.
QStringList SideFilesIn(const FolderNames& names, const QString& stem, const QStringList& sideFileEndings);

/// Finds free names in one folder, and the order in which many files can change theirs. Letter case never counts, nor
/// how accents are stored.
class Rearrangement {
 public:
  /// The groups that lie in the folder give up their names first.
  Rearrangement(const FilePath& folder, FolderNames names, const std::vector<FileChanges::Arranged>& groups,
                QStringList sideFileEndings);

  /// The group under its new names.
  FileGroup Assign(const FileGroup& group, const QString& stem);
  void Keep(const FileGroup& group);
  /// Where two files want each other's name, one of them goes by way of a free one.
  std::vector<FileStep> Steps() const;

 private:
  bool isTaken(const FileGroup& group, const QString& stem) const;

  FilePath _folder;
  QStringList _sideFileEndings;
  FolderNames _before;
  FolderNames _names;
  std::set<QString> _stems;  // Folded.
  std::vector<std::pair<FilePath, QString>> _renames;
};

}  // namespace Ivra::UI::Editor
