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

  /// 0 without an answer.
  int Status() const;
  /// Cancelled where the client is gone.
  QNetworkReply* operator->() const;

 private:
  QPointer<QNetworkReply> _reply;
};

}  // namespace Ivra::Framework
