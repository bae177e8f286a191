/*
 * Carries requests for tiles to a worker thread, and their answers back home. AskAsync() files a
 * task source under a new number and queues the request; the worker asks the server or the disk
 * cache, and finish() posts the answer home, where the number leads to the source. Whoever takes
 * the source out of the map completes it, so a late answer to a cancelled request finds nothing.
 * The map has no lock, so requests and cancellations have to come from the home thread.
 */
#include "Ivra.CatalogPlugin/Map/Internal/TileClient.h"

#include <QDir>
#include <QNetworkDiskCache>
#include <QNetworkReply>

#include "Ivra.Platform/ApplicationPackage.h"

namespace Ivra::CatalogPlugin {
namespace {

constexpr qint64 diskSpace = 200 << 20;
constexpr qint64 largestTile = 2 << 20;
constexpr int patienceMs = 20000;

}  // namespace

/// Who waits at home for an answer.
struct TileClient::Waiting {
  quint64 Last = 0;
  std::map<quint64, TaskSource<TileAnswer>> Answers;
};

class TileClient::Worker final : public QObject {
 public:
  Worker(const QString& folder, std::weak_ptr<Waiting> waiting) : _folder(folder), _waiting(std::move(waiting)) {}

  void Ask(quint64 id, const QUrl& address, bool onlyCached) { send(id, address, onlyCached, {}); }

  void Abort(quint64 id) {
    if (QNetworkReply* reply = _replies.value(id)) reply->abort();
  }

  QNetworkDiskCache& Cache() {
    open();
    return *_cache;
  }

 private:
  void open() {
    // Made at the first use rather than in the constructor, which runs on another thread: a
    // QNetworkAccessManager has to be used on the thread it belongs to.
    if (_manager) return;
    QDir().mkpath(_folder);
    // The files in it hold whole addresses, and with them perhaps a provider's key.
    QFile::setPermissions(_folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    _manager = new QNetworkAccessManager(this);
    _cache = new QNetworkDiskCache(_manager);
    _cache->setCacheDirectory(_folder);
    _cache->setMaximumCacheSize(diskSpace);
    _manager->setCache(_cache);
  }

  /// `failure` is what the server has answered before the disk is asked in its place.
  void send(quint64 id, const QUrl& address, bool onlyCached, const TileAnswer& failure) {
    open();
    QNetworkRequest request(address);
    const auto& program = Platform::ApplicationPackage::Current();
    request.setHeader(QNetworkRequest::UserAgentHeader, program.DisplayName + '/' + program.Version.AsString());
    request.setTransferTimeout(patienceMs);
    // AlwaysCache takes even an expired tile, and fails where the disk has none.
    if (onlyCached) request.setAttribute(QNetworkRequest::CacheLoadControlAttribute, QNetworkRequest::AlwaysCache);
    QNetworkReply* reply = _manager->get(request);
    _replies[id] = reply;
    // The abort ends in the handler below as OperationCanceledError, so a tile that is too large
    // gets empty bytes and isn't looked for on disk.
    connect(reply, &QNetworkReply::downloadProgress, reply, [reply](qint64 received) {
      if (received > largestTile) reply->abort();
    });
    connect(reply, &QNetworkReply::finished, this, [=, this] {
      reply->deleteLater();
      // Has to come before send(), which files the second reply under the same number.
      _replies.remove(id);
      TileAnswer answer = failure;
      const bool isGood = reply->error() == QNetworkReply::NoError;
      if (isGood) answer.Bytes = reply->readAll();
      if (!onlyCached) {
        answer.Status = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
        answer.RetryAfter = reply->rawHeader("Retry-After");
        const bool isAborted = reply->error() == QNetworkReply::OperationCanceledError;
        // After a 503, for example, the disk is asked, and the answer has the status 503 with the
        // old bytes, if there are any. A 404 is final and goes home without bytes.
        if (!isGood && !isAborted && !answer.IsFinal()) return send(id, address, /*onlyCached=*/true, answer);
      }
      finish(id, answer);
    });
  }

  void finish(quint64 id, const TileAnswer& answer) {
    Framework::PostHome([waiting = _waiting, id, answer] {
      const auto shared = waiting.lock();
      const auto found = shared ? shared->Answers.extract(id) : decltype(shared->Answers)::node_type();
      if (found) found.mapped().SetResult(answer);
    });
  }

  const QString _folder;
  const std::weak_ptr<Waiting> _waiting;
  QNetworkAccessManager* _manager = nullptr;
  QNetworkDiskCache* _cache = nullptr;
  QHash<quint64, QNetworkReply*> _replies;
};

TileClient::TileClient(const FilePath& folder)
    : _waiting(std::make_shared<Waiting>()), _worker(new Worker(folder.ToString(), _waiting)) {
  _thread.setObjectName("Map tiles");
  _worker->moveToThread(&_thread);
  QObject::connect(&_thread, &QThread::finished, _worker, &QObject::deleteLater);
  _thread.start();
}

TileClient::~TileClient() {
  _thread.quit();
  // The thread has to end before its QThread is destroyed; by then the worker is deleted too.
  _thread.wait();
}

Task<TileAnswer> TileClient::AskAsync(QUrl address, bool onlyCached, std::stop_token token) {
  const quint64 id = ++_waiting->Last;
  const TaskSource<TileAnswer> answer;
  _waiting->Answers.emplace(id, answer);
  Worker* worker = _worker;
  QMetaObject::invokeMethod(worker, [=] { worker->Ask(id, address, onlyCached); });
  // Runs at once if the stop was requested before. The abort is queued behind the request, so it
  // can't overtake it.
  const std::stop_callback onStop(token, [=, waiting = _waiting] {
    QMetaObject::invokeMethod(worker, [=] { worker->Abort(id); });
    waiting->Answers.erase(id);
    answer.SetCanceled();
  });
  // Awaiting here, rather than handing the task on, keeps onStop alive until the answer comes.
  co_return co_await answer.GetTask();
}

void TileClient::Forget(const QUrl& address) {
  QMetaObject::invokeMethod(_worker, [worker = _worker, address] { worker->Cache().remove(address); });
}

Task<> TileClient::ClearAsync() {
  // An empty answer under a number of its own tells that the disk has been cleared.
  const auto id = ++_waiting->Last;
  const TaskSource<TileAnswer> done;
  _waiting->Answers.emplace(id, done);
  QMetaObject::invokeMethod(_worker, [worker = _worker, waiting = std::weak_ptr(_waiting), id] {
    worker->Cache().clear();
    Framework::PostHome([waiting, id] {
      if (const auto shared = waiting.lock())
        if (const auto found = shared->Answers.extract(id)) found.mapped().SetResult({});
    });
  });
  co_await done.GetTask();
}

}  // namespace Ivra::CatalogPlugin
