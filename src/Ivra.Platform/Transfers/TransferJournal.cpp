#include "Ivra.Platform/Transfers/TransferJournal.h"

#include <QCryptographicHash>
#include <QDataStream>
#include <QDir>
#include <QSaveFile>
#include <QSemaphore>

#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Platform/Transfers/Internal/DiskQueue.h"

namespace Ivra::Platform {
namespace {

constexpr auto Format = QDataStream::Qt_6_4;

}  // namespace

TransferJournal::TransferJournal(const QString& group) : _folder(ApplicationData::Root() / "Transfers" / group) {}

void TransferJournal::Put(const JournalEntry& entry) const {
  DiskQueue().start([entry, folder = _folder, name = fileOf(entry.Url)] {
    QDir().mkpath(folder.ToString());
    QSaveFile file(name);
    if (file.open(QIODevice::WriteOnly) && file.setPermissions(QFile::ReadOwner | QFile::WriteOwner)) {
      QDataStream out(&file);
      out.setVersion(Format);
      out << entry.Url << entry.File.ToString() << entry.Validator << entry.NeedsAuthentication << entry.OnSuccess.Title
          << entry.OnSuccess.Text << entry.OnFailure.Title << entry.OnFailure.Text << entry.Headers;
      if (file.commit()) return;
    }
    qWarning("Cannot note a transfer in %s: %s", qPrintable(name), qPrintable(file.errorString()));
  });
}

void TransferJournal::Remove(const QUrl& url) const {
  DiskQueue().start([name = fileOf(url)] { QFile::remove(name); });
}

std::vector<JournalEntry> TransferJournal::Read() const {
  QSemaphore caughtUp;
  DiskQueue().start([&caughtUp] { caughtUp.release(); });
  caughtUp.acquire();

  std::vector<JournalEntry> entries;
  for (const QFileInfo& info : QDir(_folder.ToString()).entryInfoList({"*.transfer"}, QDir::Files, QDir::Name)) {
    QFile file(info.filePath());
    if (!file.open(QIODevice::ReadOnly)) continue;
    QDataStream in(&file);
    in.setVersion(Format);
    JournalEntry entry;
    QString path;
    in >> entry.Url >> path >> entry.Validator >> entry.NeedsAuthentication >> entry.OnSuccess.Title >>
        entry.OnSuccess.Text >> entry.OnFailure.Title >> entry.OnFailure.Text;
    if (!in.atEnd()) in >> entry.Headers;  // Entries of earlier versions end here.
    entry.File = FilePath(path);
    if (in.status() == QDataStream::Ok && fileOf(entry.Url) == info.filePath())
      entries.push_back(std::move(entry));
    else
      file.remove();
  }
  return entries;
}

QString TransferJournal::fileOf(const QUrl& url) const {
  const QByteArray hash = QCryptographicHash::hash(url.toEncoded(), QCryptographicHash::Sha256).toHex();
  return (_folder / (QString::fromLatin1(hash) + ".transfer")).ToString();
}

}  // namespace Ivra::Platform
