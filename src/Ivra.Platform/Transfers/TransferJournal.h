#pragma once
#include <QMap>
#include <QUrl>
#include <vector>

#include "Ivra.Platform/DesktopNotifications.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Platform {

/// What the next start needs to go on with a transfer. It holds no credentials.
struct JournalEntry {
  QUrl Url;
  FilePath File;
  QByteArray Validator;
  bool NeedsAuthentication = false;
  DesktopNotification OnSuccess;
  DesktopNotification OnFailure;
  QMap<QByteArray, QByteArray> Headers = {};
};

/// The transfers of one group that have begun and not ended, one for each address, readable by their user alone.
/// Writing does not wait for the disk. A transfer that cannot be noted still runs, but is not resumed.
class TransferJournal {
 public:
  static constexpr auto UploadGroup = "IvraUploadDefaultGroup";

  explicit TransferJournal(const QString& group);

  void Put(const JournalEntry& entry) const;
  void Remove(const QUrl& url) const;
  /// Waits for the disk, so it belongs on the pool. Damaged entries are dropped.
  std::vector<JournalEntry> Read() const;

 private:
  QString fileOf(const QUrl& url) const;

  FilePath _folder;
};

}  // namespace Ivra::Platform
