#pragma once
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QPointer>

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Storage/Streams/ByteStream.h"

namespace Ivra::Cloud::Core {

/// A file on a web server, read from where it is asked for: reading on costs nothing more, and each jump one request.
/// A file that changes meanwhile fails, as does an answer that is cut short.
class HttpRandomAccessStream final : public ByteStream {
 public:
  /// Gives the file's address, which may hold for a while only.
  using FindAddress = std::function<Task<QUrl>()>;

  /// Fails where the server cannot give parts of the file. The address is asked for again once it has expired.
  static Task<std::shared_ptr<ByteStream>> CreateAsync(FindAddress findAddress);

  /// For `CreateAsync`.
  explicit HttpRandomAccessStream(FindAddress findAddress) : _findAddress(std::move(findAddress)) {}
  ~HttpRandomAccessStream() override { drop(); }

  qint64 Size() const override { return _size; }

 private:
  Task<QByteArray> ReadRangeAsync(qint64 offset, qint64 count, std::stop_token token) override;
  Task<> requestAsync(qint64 offset, std::stop_token token);
  Task<> tryRequestAsync(qint64 offset, std::stop_token token);
  void readHeaders(qint64 offset);
  /// Waits for bytes, or for the answer's end.
  Task<> waitForNewsAsync(std::stop_token token);
  void drop();

  // Its own, so that open films keep no other request waiting for a connection.
  QNetworkAccessManager _client;
  FindAddress _findAddress;
  QUrl _address;
  bool _isRefused = false;
  qint64 _size = 0;
  QByteArray _entityTag;
  QByteArray _lastModified;
  QPointer<QNetworkReply> _reply;
  qint64 _replyPosition = 0;
  Timer _idle;
};

}  // namespace Ivra::Cloud::Core
