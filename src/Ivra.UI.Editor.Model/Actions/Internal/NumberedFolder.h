#pragma once
#include <QSet>

#include "Ivra.UI.Editor.Model/Files/FileChanges.h"

namespace Ivra::UI::Editor {

/// Numbers the items of a folder, so that no two become namesakes. Projects, links and pages look with `FindWritten`
/// for the names that items had when these were written: that finds each by all names it has had, and never another.
class NumberedFolder {
 public:
  /// In the order that they are to have.
  explicit NumberedFolder(std::vector<FileGroup> present = {});

  /// Takes what comes into the folder, at its end. "1 - 2024 plans" keeps all that stands behind its number.
  void Append(FileGroup group, const QString& stem);

  /// Gives one of them another stem, likewise.
  void Rename(const FileGroup& group, const QString& stem);

  std::vector<FileChanges::Arranged> Groups() const;

 private:
  void add(FileGroup group, const QString& name);

  std::vector<std::pair<FileGroup, QString>> _items;  // With what they are called so far.
  QSet<QString> _formerNames;                         // Folded, and with the present ones.
};

}  // namespace Ivra::UI::Editor
