#include "Ivra.UI.Editor.Model/Files/BinOwner.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <QDir>
#include <QUuid>

#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.UI.Editor.Model/Files/RecycleBin.h"

namespace Ivra::UI::Editor {
namespace {

FilePath LockOf(const QString& bin) { return ApplicationData::LocalFolder() / "recycle-bins" / bin; }

bool HasRested(const FilePath& bin) {
  std::vector<Disk::Entry> entries = Disk::List(bin);
  if (const auto folder = Disk::Stat(bin)) entries.push_back(*folder);
  const QDateTime yesterday = QDateTime::currentDateTime().addDays(-1);
  return std::ranges::all_of(entries, [&](const Disk::Entry& entry) { return entry.Modified() < yesterday; });
}

}  // namespace

std::shared_ptr<BinOwner> BinOwner::Create() {
  const QString name = QString("%1-%2").arg(RecycleBin::Prefix, QUuid::createUuid().toString(QUuid::Id128).left(8));
  QDir().mkpath(LockOf(name).Parent().ToString());
  return std::make_shared<BinOwner>(name, Disk::ProcessLock::TryTake(LockOf(name)));
}

std::vector<std::shared_ptr<BinOwner>> BinOwner::TakeAbandoned(const FilePath& universe) {
  std::vector<std::shared_ptr<BinOwner>> abandoned;
  const QDir folder(universe.ToString());
  for (const QString& name :
       folder.entryList({RecycleBin::Prefix.toString() + '*'}, QDir::Dirs | QDir::Hidden | QDir::NoSymLinks)) {
    const bool isFromHere = Disk::Exists(LockOf(name));
    const auto lock = isFromHere ? Disk::ProcessLock::TryTake(LockOf(name)) : std::nullopt;
    if (isFromHere ? lock.has_value() : HasRested(universe.Child(name)))
      abandoned.push_back(std::make_shared<BinOwner>(name, lock));
  }
  return abandoned;
}

void BinOwner::Touch(const FilePath& universe) const {
  utimensat(AT_FDCWD, QFile::encodeName(BinIn(universe).ToString()).constData(), nullptr, 0);
}

void BinOwner::DeleteBin(const FilePath& universe) const {
  Disk::Delete(BinIn(universe));
  Disk::Delete(LockOf(_name));
}

}  // namespace Ivra::UI::Editor
