/*
 * Watches the program's folder and compares the inode at its path with the one found at
 * construction.
 */
#include "Ivra.Platform/Processes/ProgramWatch.h"

#include <sys/stat.h>
#include <QFile>

namespace Ivra::Platform {
namespace {

/// 0 where there is none, as for a moment during an update.
ino_t fileAt(const FilePath& path) {
  struct stat facts{};
  return stat(QFile::encodeName(path.ToString()).constData(), &facts) == 0 ? facts.st_ino : 0;
}

}  // namespace

ProgramWatch::ProgramWatch(const FilePath& program, std::function<void()> onReplaced)
    : _folder({program.Parent().ToString()}) {
  const auto look = [this, program, own = fileAt(program), onReplaced = std::move(onReplaced)] {
    const ino_t now = fileAt(program);
    // If an update removes the file and then puts a new one there, the 0 in between is passed
    // over. The folder is no longer watched after the first report, which makes that the only one.
    if (now == 0 || now == own || _folder.directories().isEmpty()) return;
    _folder.removePaths(_folder.directories());
    onReplaced();
  };
  QObject::connect(&_folder, &QFileSystemWatcher::directoryChanged, &_folder, look);
}

}  // namespace Ivra::Platform
