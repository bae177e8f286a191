#include "Ivra.Framework/Storage/Items/Internal/Placing.h"

#include "Ivra.Framework/Storage/Disk/OpenFile.h"

namespace Ivra::Framework::Placing {
namespace {

using Disk::IfTaken;

FilePath spelledAs(const FilePath& path, const QString& relative) {
  return path.Parent().Child(FilePath(relative).Name());
}

/// Somebody else may take the free name first: then the next one serves.
FilePath placeUnique(const FilePath& wanted, const Request& request, const Put& put) {
  for (int triesLeft = 100;; --triesLeft) {
    const FilePath target = Disk::UniquePath(wanted, request.IsFolder, request.UniquePattern);
    try {
      put(target, IfTaken::Fail);
      return target;
    } catch (const AlreadyExistsException&) {
      if (triesLeft == 0) throw;
    }
  }
}

}  // namespace

FilePath Place(const Request& request, const Put& put) {
  const FilePath found = Disk::Resolve(request.Folder, request.Name);
  const FilePath wanted = spelledAs(found, request.Name);
  switch (request.Option) {
    case CreationCollisionOption::GenerateUniqueName:
      return placeUnique(wanted, request, put);
    case CreationCollisionOption::FailIfExists:
      put(found, IfTaken::Fail);
      return found;
    case CreationCollisionOption::OpenIfExists:
      put(found, IfTaken::Merge);
      return found;
    case CreationCollisionOption::ReplaceExisting: {
      // Where only the accents are stored otherwise, the disk keeps two files, and both may be the user's.
      const bool isIt = found.Name().compare(wanted.Name(), Qt::CaseInsensitive) == 0;
      const FilePath& old = isIt ? found : wanted;
      put(old, IfTaken::Replace);
      if (old != wanted) Disk::Move(old, wanted, IfTaken::Fail);
      return wanted;
    }
  }
  Q_UNREACHABLE();
}

FilePath Move(const FilePath& source, const Request& request) {
  if (const FilePath found = Disk::Resolve(request.Folder, request.Name); Disk::IsSamePlace(source, found)) {
    const FilePath wanted = spelledAs(found, request.Name);
    Disk::Move(source, wanted, IfTaken::Fail);
    return wanted;
  }
  return Place(request, [&](const FilePath& target, IfTaken ifTaken) { Disk::Move(source, target, ifTaken); });
}

FilePath CreateFile(const Request& request) {
  return Place(request, [](const FilePath& target, IfTaken ifTaken) {
    const std::optional<Disk::Entry> old = Disk::Stat(target);
    if (!old || old->IsFolder || ifTaken == IfTaken::Fail)
      Disk::OpenFile(target, ifTaken == IfTaken::Fail ? Disk::OpenFile::Mode::CreateNew : Disk::OpenFile::Mode::Create);
    else if (ifTaken == IfTaken::Replace)
      Disk::WriteSafely(target, QByteArrayView());
  });
}

FilePath CreateFolder(const Request& request) {
  return Place(request, [](const FilePath& target, IfTaken ifTaken) {
    if (ifTaken == IfTaken::Merge) return Disk::CreateFolder(target);
    Disk::CreateFolder(target.Parent());
    Disk::CreateNewFolder(target, ifTaken);
  });
}

}  // namespace Ivra::Framework::Placing
