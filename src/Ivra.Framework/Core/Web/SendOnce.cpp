#include "Ivra.Framework/Core/Web/SendOnce.h"

#include <QIODevice>
#include <QNetworkReply>
#include <memory>

namespace Ivra::Framework {
namespace {

/// A body that cannot be read again, and so is not sent again.
class OnceBody final : public QIODevice {
 public:
  explicit OnceBody(QByteArray bytes) : _bytes(std::move(bytes)) { open(ReadOnly); }

  bool isSequential() const override { return true; }
  qint64 bytesAvailable() const override { return _bytes.size() - _next + QIODevice::bytesAvailable(); }

 private:
  qint64 readData(char* to, qint64 most) override {
    const qint64 count = std::min(most, _bytes.size() - _next);
    std::copy_n(_bytes.constData() + _next, count, to);
    _next += count;
    return count > 0 || most == 0 ? count : -1;
  }
  qint64 writeData(const char*, qint64) override { return -1; }

  const QByteArray _bytes;
  qint64 _next = 0;
};

}  // namespace

QNetworkReply* SendOnce(QNetworkAccessManager& client, QNetworkRequest request, const QByteArray& method,
                        QByteArray body) {
  request.setAttribute(QNetworkRequest::DoNotBufferUploadDataAttribute, true);
  request.setHeader(QNetworkRequest::ContentLengthHeader, body.size());
  auto device = std::make_unique<OnceBody>(std::move(body));
  QNetworkReply* const reply = client.sendCustomRequest(request, method, device.get());
  device.release()->setParent(reply);
  return reply;
}

}  // namespace Ivra::Framework
