/*
 * Finds the drive a path lies on without touching the drive itself. The system's mount table is
 * kept parsed and read again only when it changes; a path is then walked name by name from the
 * root, taking on the drive of each mount point it meets. Links are resolved here, and only on
 * drives expected to answer. Each thread keeps the walk to the last folder for a second.
 */
#include "Ivra.Framework/Storage/Disk/Drives.h"

#include <poll.h>
#include <sys/sysmacros.h>
#include <unistd.h>

#include <QDeadlineTimer>
#include <QFile>
#include <climits>
#include <mutex>

#include "Ivra.Framework/Storage/Disk/Internal/System.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Framework::Disk {
namespace {

using Mounts = QMap<FilePath, quint64>;

Mounts parse(const QByteArray& table) {
  Mounts mounts;
  for (const QByteArray& line : table.split('\n')) {  // "36 35 8:1 / /media/My\040stick rw,noatime …"
    const QByteArrayList fields = line.split(' ');
    if (fields.size() < 5) continue;
    const QByteArrayList device = fields[2].split(':');
    QByteArray place = fields[4];
    // The backslash comes last: "\134040" has to end as "\040", which a later turn for spaces
    // would spoil.
    place.replace("\\040", " ").replace("\\011", "\t").replace("\\012", "\n").replace("\\134", "\\");
    // A later line for the same place overwrites the earlier one, so the drive mounted on top
    // counts.
    mounts[FilePath(QString::fromUtf8(place))] = makedev(device.first().toUInt(), device.last().toUInt());
  }
  return mounts;
}

/// The system tells whether its table has changed since it was last asked.
Mounts currentMounts() {
  static std::mutex guard;
  static auto* const table = new QFile("/proc/self/mountinfo");
  static auto* const mounts = new Mounts;  // Never destroyed: the program's end does not wait for all jobs.
  const std::scoped_lock lock(guard);
  const bool isFirst = !table->isOpen() && table->open(QIODevice::ReadOnly | QIODevice::Unbuffered);
  pollfd change{table->handle(), POLLPRI, 0};
  // The timeout of 0 makes this a question, not a wait. The first call reads in any case, since
  // poll reports only changes after the opening.
  if (isFirst || poll(&change, 1, 0) > 0) {
    table->seek(0);
    *mounts = parse(table->readAll());
  }
  return *mounts;
}

QStringList namesOf(const FilePath& path) { return path.ToString().split('/', Qt::SkipEmptyParts); }

/// Empty unless it is a link.
QString targetOf(const FilePath& path) {
  char target[PATH_MAX];
  const ssize_t size = readlink(Native(path).constData(), target, sizeof target);
  // `readlink` gives -1 for what is no link, and ends its text with no null, so the size alone
  // bounds it.
  return QString::fromUtf8(target, std::max<ssize_t>(size, 0));
}

/// A place without links, and its drive.
using Place = std::pair<FilePath, quint64>;

/// Where `ahead` leads from there.
Place follow(Place from, QStringList ahead, const Mounts& mounts) {
  const FilePath root("/");
  const quint64 systemDrive = mounts.value(root);
  auto [reached, drive] = std::move(from);
  for (int links = 0; !ahead.isEmpty();) {
    const FilePath next = reached.Child(ahead.takeFirst());
    const auto mounted = mounts.constFind(next);
    if (mounted != mounts.cend()) drive = *mounted;
    const bool answers = drive == systemDrive || drive == OwnDrive();
    // Elsewhere a name is taken as spelled, because reading it could hang. After 40 links the same
    // holds for the rest, which ends a loop of links.
    const QString target = answers && links < 40 ? targetOf(next) : QString();
    if (target.isEmpty()) {
      reached = next;
      continue;
    }
    ++links;
    // The target may pass other mount points, so the walk starts over: with /home/s leading to
    // /media/s, "/home/s/a" goes on from the root with "media", "s", "a".
    ahead = namesOf(target.startsWith('/') ? FilePath(target) : reached / target) + ahead;
    reached = root;
    drive = systemDrive;
  }
  return {reached, drive};
}

}  // namespace

quint64 DriveOf(const FilePath& path) {
  // What lies in one folder is mostly asked for together. Links may change, so the answer is soon forgotten.
  thread_local struct {
    FilePath Folder;
    Disk::Mounts Mounts;
    Disk::Place Place;
    QDeadlineTimer End;
  } latest;
  const Mounts mounts = currentMounts();
  const FilePath folder = path.Parent(), root("/");
  if (latest.Folder != folder || latest.Mounts != mounts || latest.End.hasExpired())
    latest = {folder, mounts, follow({root, mounts.value(root)}, namesOf(folder), mounts), QDeadlineTimer(1000)};
  // The last name is followed afresh, as it may itself be a link or a mount point.
  return follow(latest.Place, namesOf(FilePath(path.Name())), mounts).second;
}

quint64 OwnDrive() {
  static const quint64 own = [] {
    const Mounts mounts = currentMounts();
    // `DriveOf` is no help here: its walk may ask for `OwnDrive` while this static is still being
    // set.
    FilePath place = Canonical(ApplicationData::LocalFolder());
    while (!place.IsEmpty() && !mounts.contains(place)) place = place.Parent();
    return mounts.value(place);
  }();
  return own;
}

QList<FilePath> MountPoints() { return currentMounts().keys(); }

}  // namespace Ivra::Framework::Disk
