#pragma once
#include "Ivra.Framework/Storage/Disk/Disk.h"

namespace Ivra::UI::Editor {

/// Tells whether a file, or a folder with all in it, is still what it was. Renaming it changes nothing.
class FileMark {
 public:
  static FileMark Of(const FilePath& path);

  /// Throws for a difference, and names the file that `path` now has, lacks or has changed.
  void Check(const FilePath& path, const FilePath& shownAs) const;

 private:
  struct Part {
    QString RelativePath;
    bool IsFolder;
    qint64 Size;
    qint64 ModifiedMs;  // Of a file: what comes and goes in a folder is noticed anyway.
    bool operator==(const Part&) const = default;
  };
  std::vector<Part> _parts;
};

}  // namespace Ivra::UI::Editor
