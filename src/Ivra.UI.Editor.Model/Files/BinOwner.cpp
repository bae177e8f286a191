#include "Ivra.UI.Editor.Model/Files/BinOwner.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QDir>
#include <QUuid>

#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.UI.Editor.Model/Files/RecycleBin.h"

namespace Ivra::UI::Editor {
namespace {

FilePath LockOf(const QString& bin) { return ApplicationData::LocalFolder() / "recycle-bins" / bin; }

int OpenLock(const QString& bin, int flags) {
  return open(QFile::encodeName(LockOf(bin).ToString()).constData(), O_RDWR | O_CLOEXEC | flags, 0600);
}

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
  auto owner = std::make_shared<BinOwner>(name, OpenLock(name, O_CREAT));
  flock(owner->_lock, LOCK_EX);
  return owner;
}

std::vector<std::shared_ptr<BinOwner>> BinOwner::TakeAbandoned(const FilePath& universe) {
  std::vector<std::shared_ptr<BinOwner>> abandoned;
  const QDir folder(universe.ToString());
  for (const QString& name :
       folder.entryList({RecycleBin::Prefix.toString() + '*'}, QDir::Dirs | QDir::Hidden | QDir::NoSymLinks)) {
    auto owner = std::make_shared<BinOwner>(name, OpenLock(name, 0));
    if (owner->_lock < 0 ? HasRested(universe.Child(name)) : flock(owner->_lock, LOCK_EX | LOCK_NB) == 0)
      abandoned.push_back(std::move(owner));
  }
  return abandoned;
}

BinOwner::~BinOwner() {
  if (_lock >= 0) close(_lock);
}

void BinOwner::Touch(const FilePath& universe) const {
  utimensat(AT_FDCWD, QFile::encodeName(BinIn(universe).ToString()).constData(), nullptr, 0);
}

void BinOwner::DeleteBin(const FilePath& universe) const {
  Disk::Delete(BinIn(universe));
  Disk::Delete(LockOf(_name));
}

}  // namespace Ivra::UI::Editor
