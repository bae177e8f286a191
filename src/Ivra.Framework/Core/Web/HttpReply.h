#pragma once
#include <QNetworkReply>
#include <QPointer>

#include "Ivra.Framework/Core/Async/TaskSource.h"

namespace Ivra::Framework {

/// A request that was sent. It ends with this object, however far it has come.
class HttpReply final {
 public:
  explicit HttpReply(QNetworkReply* sent) : _reply(sent) {}
  HttpReply(const HttpReply&) = delete;
  ~HttpReply();

  /// Both also end where no answer comes: its status and its error tell.
  Task<> HeadersAsync() const;
  Task<> WholeAsync() const;
  /// Ends when there are bytes to read, or the end has come. Only the last such wait counts.
  Task<> ArrivalAsync();

  /// 0 without an answer.
  int Status() const;
  /// Cancelled where the client is gone.
  QNetworkReply* operator->() const;

 private:
  QPointer<QNetworkReply> _reply;
  /// Holds our connections to the reply, and no others: Qt has one of its own by which an abort reaches the line. A
  /// line that misses it stays taken for good, and a host has only six.
  std::unique_ptr<QObject> _listener = std::make_unique<QObject>();
};

}  // namespace Ivra::Framework
