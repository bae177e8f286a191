#pragma once

#include <QHash>
#include <QMap>
#include <stop_token>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::Core::UI {

/// "copies" in a session: of the project's files that its board shows and that somebody else may delete, on another
/// drive or by a sync program. So the board keeps them, also when it is recovered, and saves them anew.
class SharedFileCopies : public std::enable_shared_from_this<SharedFileCopies> {
 public:
  /// By their paths from the project's folder: "imported/Photo.jpg".
  using Files = QMap<QString, std::shared_ptr<IIvraFile>>;

  explicit SharedFileCopies(FilePath folder) : _folder(std::move(folder)) {}

  /// Copies those that it lacks, one after the other, but for large films. Does nothing while it is at work. Never
  /// fails.
  Task<> KeepAsync(Files files);
  /// For those that this project's own user has removed.
  Task<> DeleteAsync(QStringList names);
  /// For good: the session ends, and its folder may be deleted.
  void Stop() { _end.request_stop(); }
  /// The copy of that very file, or null. Where `file` is null, the name decides.
  Task<std::shared_ptr<IIvraFile>> FindAsync(QString name, std::shared_ptr<IIvraFile> file) const;

 private:
  FilePath _folder;
  /// What was copied, or need not be.
  QHash<QString, std::weak_ptr<IIvraFile>> _known;
  bool _isAtWork = false;
  std::stop_source _end;
};

}  // namespace Ivra::Core::UI
