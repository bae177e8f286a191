#include "Ivra.CloudPlugins.Core/Items/HttpRandomAccessStream.h"

#include <QRegularExpression>

#include "Ivra.CloudPlugins.Core/NetworkFailure.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Cloud::Core {
namespace {

constexpr qint64 BufferSize = 1 << 20;
/// A jump forward of up to that many bytes is read through, which is quicker than a new request.
constexpr qint64 LargestSkip = 128 << 10;
/// After that long without a read the connection is given up, and opened again when the film goes on.
constexpr auto IdleTime = 20s;
constexpr auto RangesExplained = "https://www.rfc-editor.org/rfc/rfc2616#section-14.5";

std::optional<std::pair<qint64, qint64>> startAndSizeOf(const QNetworkReply& reply) {
  static const QRegularExpression form(R"(^bytes (\d+)-\d+/(\d+)$)");
  const auto range = form.match(QString::fromLatin1(reply.rawHeader("Content-Range")));
  if (!range.hasMatch()) return std::nullopt;
  return std::pair(range.captured(1).toLongLong(), range.captured(2).toLongLong());
}

}  // namespace

Task<std::shared_ptr<ByteStream>> HttpRandomAccessStream::CreateAsync(FindAddress findAddress) {
  const auto stream = std::make_shared<HttpRandomAccessStream>(std::move(findAddress));
  stream->_address = co_await stream->_findAddress();
  co_await stream->requestAsync(0, {});
  co_return stream;
}

Task<> HttpRandomAccessStream::requestAsync(qint64 offset, std::stop_token token) {
  const std::exception_ptr failure = co_await FailureOf(tryRequestAsync(offset, token));
  if (!failure) co_return;
  const bool mayHaveExpired = _size > 0 && std::exchange(_isRefused, false);
  if (!mayHaveExpired) std::rethrow_exception(failure);
  _address = co_await _findAddress();
  co_await tryRequestAsync(offset, token);
}

Task<> HttpRandomAccessStream::tryRequestAsync(qint64 offset, std::stop_token token) {
  drop();
  QNetworkRequest request(_address);
  request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::NoLessSafeRedirectPolicy);
  request.setRawHeader("Accept-Encoding", "identity");
  request.setRawHeader("Range", "bytes=" + QByteArray::number(offset) + '-');
  if (!_entityTag.isEmpty()) request.setRawHeader("If-Match", _entityTag);
  if (!_lastModified.isEmpty()) request.setRawHeader("If-Unmodified-Since", _lastModified);
  _reply = _client.get(request);
  _reply->setReadBufferSize(BufferSize);
  _replyPosition = offset;
  try {
    while (_reply && !_reply->bytesAvailable() && !_reply->isFinished()) co_await waitForNewsAsync(token);
    if (!_reply) throw OperationCanceledException();
    readHeaders(offset);
  } catch (...) {
    drop();
    throw;
  }
}

void HttpRandomAccessStream::readHeaders(qint64 offset) {
  const int status = StatusOf(*_reply);
  _isRefused = status == 401 || status == 403 || status == 404 || status == 410;
  if (status == 0 || status >= 300) std::rethrow_exception(NetworkFailureOf(_reply->error(), status));
  if (status != 206 && offset != 0)
    throw CloudException("HTTP server did not reply with a '206 Partial Content' status.");
  if (!_reply->hasRawHeader("Accept-Ranges"))
    throw CloudException(Format("HTTP server does not support range requests: {0}", RangesExplained));

  const auto range = startAndSizeOf(*_reply);
  if (status == 206 && (!range || range->first != offset))
    throw CloudException("The server sent a part that was not asked for.");
  if (!range && !_reply->hasRawHeader("Content-Length"))
    throw InvalidOperationException("The server does not tell the size of the file.");
  const qint64 size = range ? range->second : _reply->rawHeader("Content-Length").toLongLong();
  if (offset == 0)
    _size = size;
  else if (size != _size)
    throw CloudException("The file has changed in the cloud.");

  // A weak tag never matches.
  if (_entityTag.isEmpty() && !_reply->rawHeader("ETag").startsWith("W/")) _entityTag = _reply->rawHeader("ETag");
  if (_lastModified.isEmpty()) _lastModified = _reply->rawHeader("Last-Modified");
  SetContentType(QString::fromUtf8(_reply->rawHeader("Content-Type")));
  _address = _reply->url();
}

Task<QByteArray> HttpRandomAccessStream::ReadRangeAsync(qint64 offset, qint64 count, std::stop_token token) {
  const auto self = SharedFrom(this);
  _idle.Stop();
  const bool isWithinReach = _reply && offset >= _replyPosition && offset - _replyPosition <= LargestSkip;
  if (!isWithinReach) co_await requestAsync(offset, token);

  QByteArray bytes;
  const qint64 end = offset + count;
  while (_replyPosition < end) {
    if (!_reply) throw OperationCanceledException();
    const qint64 skipped = std::max<qint64>(offset - _replyPosition, 0);
    const QByteArray chunk = _reply->read(skipped > 0 ? skipped : end - _replyPosition);
    _replyPosition += chunk.size();
    if (skipped == 0) bytes += chunk;
    if (!chunk.isEmpty()) continue;
    if (_reply->isFinished()) {
      const CloudException failure("The answer ended before the end of the file.");
      drop();
      throw failure;
    }
    co_await waitForNewsAsync(token);
  }
  _idle.Start(IdleTime, [this] { drop(); });
  co_return bytes;
}

Task<> HttpRandomAccessStream::waitForNewsAsync(std::stop_token token) {
  const TaskSource<> news;
  const QObject scope;
  const auto tell = [news] { news.SetResult(); };
  QObject::connect(_reply, &QIODevice::readyRead, &scope, tell);
  QObject::connect(_reply, &QNetworkReply::finished, &scope, tell);
  QObject::connect(_reply, &QObject::destroyed, &scope, tell);
  co_await WaitAsync(news.GetTask(), std::move(token));
}

void HttpRandomAccessStream::drop() {
  if (const QPointer<QNetworkReply> reply = std::exchange(_reply, nullptr)) {
    reply->abort();
    delete reply.data();
  }
}

}  // namespace Ivra::Cloud::Core
