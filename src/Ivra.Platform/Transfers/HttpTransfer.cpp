#include "Ivra.Platform/Transfers/HttpTransfer.h"

#include <QCoreApplication>
#include <QFile>
#include <QRegularExpression>

#include "Ivra.Platform/Transfers/Internal/DiskQueue.h"

namespace Ivra::Platform {
namespace {

using Kind = TransferRequest::Kind;

constexpr qint64 BufferSize = 2 << 20;
constexpr int MaxRedirects = 10;
constexpr int PartialContent = 206, RangeNotSatisfiable = 416;

int StatusOf(const QNetworkReply& reply) { return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(); }

bool HaveSameOrigin(const QUrl& a, const QUrl& b) {
  return a.scheme() == b.scheme() && a.host() == b.host() && a.port() == b.port();
}

/// A weak tag does not promise the same bytes.
QByteArray ValidatorOf(const QNetworkReply& reply) {
  const QByteArray tag = reply.rawHeader("ETag");
  return tag.isEmpty() ? reply.rawHeader("Last-Modified") : tag.startsWith("W/") ? QByteArray() : tag;
}

/// The whole size, if the answer is the part that begins at `offset`.
std::optional<qint64> SizeOfRange(const QNetworkReply& reply, qint64 offset) {
  static const QRegularExpression form(R"(^bytes (\d+)-\d+/(\d+)$)");
  const auto range = form.match(QString::fromLatin1(reply.rawHeader("Content-Range")));
  if (!range.hasMatch() || range.captured(1).toLongLong() != offset) return std::nullopt;
  return range.captured(2).toLongLong();
}

/// The system may write out what it still holds of a file when that is closed: no work for the home thread.
void closeInBackground(QFile* file) {
  DiskQueue().start([file] { delete file; });
}

}  // namespace

HttpTransfer::HttpTransfer(QNetworkAccessManager& client, TransferRequest request)
    : _client(&client), _request(std::move(request)), _file(new QFile(_request.File.ToString()), closeInBackground) {
  const bool isUpload = _request.What == Kind::Upload;
  const auto size = std::make_shared<qint64>();
  const auto open = [isUpload, size](QFile& file) {
    if (!file.open(isUpload ? QIODevice::ReadOnly : QIODevice::Append | QIODevice::Unbuffered)) return false;
    *size = file.size();
    return true;
  };
  onDisk(open, [this, size] {
    if (!_request.Validator.isEmpty()) _bytes = *size;
    send(_request.Url);
  });
}

HttpTransfer::~HttpTransfer() { dropReply(); }

void HttpTransfer::send(const QUrl& url) {
  dropReply();
  if (!_client || (url.scheme() != "https" && url.scheme() != "http"))
    return finish(QNetworkReply::ProtocolUnknownError, "Only web addresses can be transferred.");

  QNetworkRequest request(url);
  request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
  request.setRawHeader("Cache-Control", "no-cache");
  if (HaveSameOrigin(url, _request.Url))
    for (const auto& [name, value] : _request.Headers.asKeyValueRange()) request.setRawHeader(name, value);
  if (_request.What == Kind::ResumableDownload) request.setRawHeader("Accept-Encoding", "identity");
  if (_bytes > 0) {
    request.setRawHeader("Range", "bytes=" + QByteArray::number(_bytes) + '-');
    request.setRawHeader("If-Range", _request.Validator);
  }

  if (_request.What == Kind::Upload) {
    _file->reset();
    _reply = _client->put(request, _file.get());
    connect(_reply, &QObject::destroyed, [file = _file] {});  // The reply reads it for as long as it lives.
    connect(_reply, &QNetworkReply::uploadProgress, this, [this](qint64 sent, qint64 total) {
      if (total > 0) Q_EMIT Progressed(sent, total);
    });
  } else {
    _reply = _client->get(request);
    _reply->setReadBufferSize(BufferSize);
    connect(_reply, &QIODevice::readyRead, this, &HttpTransfer::advance);
  }
  connect(_reply, &QNetworkReply::finished, this, &HttpTransfer::advance);
}

// The network is read only while the disk is idle, which is what bounds the memory.
void HttpTransfer::advance() {
  if (_isWaitingForDisk || !_reply) return;
  const int status = StatusOf(*_reply);
  const bool isBody = status / 100 == 2 && _request.What != Kind::Upload;
  const bool isWrongPart = status == RangeNotSatisfiable || (status == PartialContent && !SizeOfRange(*_reply, _bytes));

  if (status / 100 == 3 && _reply->hasRawHeader("Location")) {
    redirect();
  } else if (!_hasBegun && _bytes > 0 && isWrongPart) {
    _bytes = 0;
    send(_reply->url());
  } else if (!isBody) {
    conclude();
  } else if (!_hasBegun) {
    beginBody();
  } else if (const QByteArray chunk = _reply->read(std::min(_reply->bytesAvailable(), BufferSize)); !chunk.isEmpty()) {
    _bytes += chunk.size();
    onDisk([chunk](QFile& file) { return file.write(chunk) == chunk.size(); },
           [this] {
             Q_EMIT Progressed(_bytes, _total);
             advance();
           });
  } else if (_reply->isFinished()) {
    conclude();
  }
}

void HttpTransfer::redirect() {
  const QUrl target = _reply->url().resolved(QUrl::fromEncoded(_reply->rawHeader("Location")));
  if (++_redirects > MaxRedirects) return finish(QNetworkReply::TooManyRedirectsError, "Too many redirects.");
  if (_reply->url().scheme() == "https" && target.scheme() != "https")
    return finish(QNetworkReply::InsecureRedirectError, "Redirected to an insecure address.");
  send(target);
}

void HttpTransfer::beginBody() {
  if (StatusOf(*_reply) == PartialContent) {
    const std::optional<qint64> size = SizeOfRange(*_reply, _bytes);
    if (!size) return finish(QNetworkReply::ProtocolFailure, "The server sent a part that was not asked for.");
    _total = *size;
  } else {
    _bytes = 0;
    if (!_reply->hasRawHeader("Content-Encoding")) _total = _reply->rawHeader("Content-Length").toLongLong();
  }
  _hasBegun = true;
  onDisk([size = _bytes](QFile& file) { return file.resize(size); },
         [this, validator = ValidatorOf(*_reply)] {
           Q_EMIT Began(validator);
           advance();
         });
}

void HttpTransfer::conclude() {
  if (const int status = StatusOf(*_reply); status >= 300)
    finish(QNetworkReply::UnknownContentError, QString("The server answered %1.").arg(status));
  else if (_reply->error() == QNetworkReply::NoError && _bytes < _total)
    finish(QNetworkReply::RemoteHostClosedError, "The answer ended before its announced length.");
  else  // Qt's own text would quote the address, which may hold a secret.
    finish(_reply->error(), QVariant::fromValue(_reply->error()).toString());
}

void HttpTransfer::finish(QNetworkReply::NetworkError error, const QString& message) {
  TransferOutcome outcome{.Error = error, .Message = message};
  if (_reply) {
    outcome.HttpStatus = StatusOf(*_reply);
    outcome.ActualUrl = _reply->url();
    outcome.ContentType = _reply->rawHeader("Content-Type");
    outcome.RetryAfter = _reply->rawHeader("Retry-After");
  }
  dropReply();
  Q_EMIT Finished(outcome);
}

void HttpTransfer::dropReply() {
  if (const QPointer<QNetworkReply> reply = std::exchange(_reply, nullptr)) {
    reply->disconnect(this);
    reply->abort();
    reply->deleteLater();
  }
}

void HttpTransfer::onDisk(std::function<bool(QFile&)> work, std::function<void()> then) {
  _isWaitingForDisk = true;
  DiskQueue().start([self = QPointer(this), file = _file, work = std::move(work), then = std::move(then)] {
    const bool wentWell = work(*file);
    QMetaObject::invokeMethod(qApp, [self, file, wentWell, then] {
      if (!self) return;
      self->_isWaitingForDisk = false;
      if (wentWell) return then();
      self->finish(QNetworkReply::UnknownContentError, file->fileName() + ": " + file->errorString());
    });
  });
}

}  // namespace Ivra::Platform
