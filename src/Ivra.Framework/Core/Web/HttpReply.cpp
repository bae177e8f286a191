#include "Ivra.Framework/Core/Web/HttpReply.h"

namespace Ivra::Framework {

HttpReply::~HttpReply() {
  _listener.reset();  // Whoever still waits is cancelled, and hears nothing of the abortion.
  if (!_reply) return;
  _reply->abort();
  _reply->deleteLater();  // It may be what called us.
}

Task<> HttpReply::HeadersAsync() const {
  const TaskSource<> here;
  for (const auto signal : {&QNetworkReply::metaDataChanged, &QNetworkReply::finished})
    QObject::connect(_reply, signal, _listener.get(), [here] { here.SetResult(); });
  return here.GetTask();
}

Task<> HttpReply::WholeAsync() const {
  const TaskSource<> here;
  QObject::connect(_reply, &QNetworkReply::finished, _listener.get(), [here] { here.SetResult(); });
  return here.GetTask();
}

Task<> HttpReply::ArrivalAsync() {
  if ((*this)->bytesAvailable() > 0 || _reply->isFinished()) return CompletedTask();
  _listener = std::make_unique<QObject>();
  const TaskSource<> here;
  const auto tell = [here] { here.SetResult(); };
  QObject::connect(_reply, &QNetworkReply::readyRead, _listener.get(), tell);
  QObject::connect(_reply, &QNetworkReply::finished, _listener.get(), tell);
  return here.GetTask();
}

int HttpReply::Status() const { return (*this)->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(); }

QNetworkReply* HttpReply::operator->() const {
  if (!_reply) throw OperationCanceledException();
  return _reply;
}

}  // namespace Ivra::Framework
