#pragma once
#include <QNetworkAccessManager>
#include <QThread>
#include <QUrl>
#include <map>

#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::CatalogPlugin {

struct TileAnswer {
  /// Of HTTP; 0 where no server answered.
  int Status = 0;
  QByteArray RetryAfter;
  /// Whether the server has no such tile, or doesn't give it to us: then an old one doesn't count either.
  bool IsFinal() const { return Status == 403 || Status == 404 || Status == 410; }
  /// From the server, or else from the disk. Empty without either.
  QByteArray Bytes;
};

/// Fetches tiles, and keeps them on disk for as long as their server allows; without it, longer. It has a thread of its
/// own, since the disk may take its time.
class TileClient final {
 public:
  explicit TileClient(const FilePath& folder);
  TileClient(const TileClient&) = delete;
  ~TileClient();

  /// Never fails but as cancelled. With `onlyCached` it asks no server.
  Task<TileAnswer> AskAsync(QUrl address, bool onlyCached, std::stop_token token);
  /// For what turned out to be no tile.
  void Forget(const QUrl& address);
  Task<> ClearAsync();

 private:
  struct Waiting;
  class Worker;

  std::shared_ptr<Waiting> _waiting;
  QThread _thread;
  Worker* _worker;  // Lives and dies on the thread.
};

}  // namespace Ivra::CatalogPlugin
