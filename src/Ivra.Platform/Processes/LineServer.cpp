/*
 * Takes connections on a local socket and gives each its own object, a child of the socket, which
 * passes lines to the conversation one at a time.
 */
#include "Ivra.Platform/Processes/LineServer.h"

#include <QLocalSocket>
#include <QPointer>
#include <QStandardPaths>

namespace Ivra::Platform {
namespace {

/// Ends with its socket.
class Connection final : public QObject {
 public:
  Connection(QLocalSocket* socket, LineServer::Conversation conversation)
      : QObject(socket), _socket(socket), _conversation(std::move(conversation)) {
    // Qt reads no further than this, so a full buffer without a line break can never become a
    // line, and `takeLine` hangs up.
    socket->setReadBufferSize(LineServer::MaxLineSize);
    connect(socket, &QLocalSocket::readyRead, this, &Connection::takeLine);
    connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
  }

 private:
  void takeLine() {
    // Lines sent ahead stay in the buffer until the answer is out, which keeps the answers in
    // order.
    if (_owesAnswer) return;
    if (!_socket->canReadLine()) {
      if (_socket->bytesAvailable() >= LineServer::MaxLineSize) _socket->abort();
      return;
    }
    _owesAnswer = true;
    // The reply may come after the caller has hung up and this object is gone.
    _conversation(_socket->readLine().chopped(1), [self = QPointer(this)](const std::optional<QByteArray>& line) {
      if (self) self->answer(line);
    });
  }

  void answer(const std::optional<QByteArray>& line) {
    if (!line) return _socket->abort();
    _socket->write(*line + '\n');
    _socket->flush();
    _owesAnswer = false;
    // Lines already in the buffer may raise no further signal. Queued, so that a conversation that
    // replies at once does not nest deeper with each line.
    QMetaObject::invokeMethod(this, &Connection::takeLine, Qt::QueuedConnection);
  }

  QLocalSocket* _socket;
  LineServer::Conversation _conversation;
  bool _owesAnswer = false;
};

}  // namespace

LineServer::LineServer(const QString& name, const Conversation& conversation) {
  QObject::connect(&_server, &QLocalServer::newConnection, [this, conversation] {
    while (QLocalSocket* socket = _server.nextPendingConnection()) new Connection(socket, conversation);
  });
  const QString folder = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
  if (folder.isEmpty()) return;
  // A socket file left by a process that crashed would make `listen` fail.
  QLocalServer::removeServer(folder + '/' + name);
  _server.setSocketOptions(QLocalServer::UserAccessOption);
  _server.listen(folder + '/' + name);
}

}  // namespace Ivra::Platform
