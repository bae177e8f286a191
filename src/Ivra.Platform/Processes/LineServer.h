#pragma once
#include <QLocalServer>
#include <functional>
#include <optional>

namespace Ivra::Platform {

/// A local socket that only this user can reach. Each line that comes is answered by one line, in order.
class LineServer {
 public:
  /// A caller that sends more without a line break is cut off.
  static constexpr qint64 MaxLineSize = 4 << 20;

  /// Called once, now or later, with a line without its break. Nothing hangs up.
  using Reply = std::function<void(std::optional<QByteArray>)>;
  /// Serves one connection.
  using Conversation = std::function<void(QByteArray line, Reply reply)>;

  /// Listens in the user's runtime folder, in place of whatever had that name. Each connection gets its own copy of
  /// the conversation.
  LineServer(const QString& name, const Conversation& conversation);

  /// For `QLocalSocket`. Empty where it could not listen.
  QString Address() const { return _server.fullServerName(); }

 private:
  QLocalServer _server;
};

}  // namespace Ivra::Platform
