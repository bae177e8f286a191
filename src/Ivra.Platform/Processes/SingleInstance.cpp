/*
 * Settles who owns a profile by a kernel lock on a file, into which the owner writes its socket's
 * address. A later start that can't get the lock reads the address and sends its invocation as one
 * line; any reply means that it was taken, a hang-up that it was not. It repeats both steps until
 * one works or its patience ends.
 */
#include "Ivra.Platform/Processes/SingleInstance.h"

#include <sys/file.h>
#include <QCryptographicHash>
#include <QDir>
#include <QLocalSocket>
#include <QThread>
#include <QUrl>

namespace Ivra::Platform {
namespace {

constexpr unsigned long MillisecondsBetweenTries = 20;

/// The token, the folder and the arguments, each escaped, with spaces between them.
QByteArray toLine(const Invocation& invocation) {
  // Escaping leaves no space or line break within a word. An empty token, the folder /tmp and the
  // argument "a b" give " %2Ftmp a%20b", whose leading space brings the empty token back.
  QByteArray line = QUrl::toPercentEncoding(invocation.ActivationToken);
  line += ' ' + QUrl::toPercentEncoding(invocation.WorkingFolder.ToString());
  for (const QString& argument : invocation.Arguments) line += ' ' + QUrl::toPercentEncoding(argument);
  return line + '\n';
}

Invocation fromLine(const QByteArray& line) {
  QStringList words;
  for (const QByteArray& word : line.split(' ')) words << QUrl::fromPercentEncoding(word);
  return {words.mid(2), FilePath(words.value(1)), words.first()};
}

}  // namespace

SingleInstance::SingleInstance(const FilePath& profile, Listener listener)
    : _listener(std::move(listener)), _lock((profile / "instance.lock").ToString()) {
  QDir().mkpath(profile.ToString());
  // Other users could read the work, and keep the program from starting by a lock of theirs. Not every disk has rights.
  QFile::setPermissions(profile.ToString(), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
  _lock.open(QFile::ReadWrite | QFile::Unbuffered);
}

bool SingleInstance::TryClaim() {
  if (!_lock.isOpen()) return true;
  // Only a lock held by another process gives false. Other errors let the program run on, without
  // a server.
  if (flock(_lock.handle(), LOCK_EX | LOCK_NB) != 0) return errno != EWOULDBLOCK;

  const QByteArray profileId = QCryptographicHash::hash(_lock.fileName().toUtf8(), QCryptographicHash::Sha256);
  // Socket paths have a low length limit, so the name takes 16 hex digits of a hash instead of the
  // profile's path.
  _server.emplace("kova-" + QString::fromLatin1(profileId.left(8).toHex()),
                  [this](const QByteArray& line, const LineServer::Reply& reply) {
                    reply(_listener(fromLine(line)) ? std::optional<QByteArray>("taken") : std::nullopt);
                  });
  // Written once the server listens. A start that comes earlier reads an old address or none,
  // fails to connect and tries again.
  _lock.resize(0);
  _lock.seek(0);
  _lock.write(_server->Address().toUtf8());
  return true;
}

SingleInstance::Outcome SingleInstance::ClaimOrHandOver(const Invocation& invocation, QDeadlineTimer patience) {
  while (!TryClaim()) {
    if (tryHandOver(invocation, patience)) return Outcome::HandedOver;
    if (patience.hasExpired()) return Outcome::NoAnswer;
    QThread::msleep(MillisecondsBetweenTries);  // The owner is about to listen, or about to end.
  }
  return Outcome::Claimed;
}

bool SingleInstance::tryHandOver(const Invocation& invocation, QDeadlineTimer patience) {
  _lock.seek(0);
  QLocalSocket socket;
  socket.connectToServer(QString::fromUtf8(_lock.readAll()));
  // With a deadline that never ends, the remaining time is -1, which Qt takes as no limit.
  if (!socket.waitForConnected(static_cast<int>(patience.remainingTime()))) return false;
  socket.write(toLine(invocation));
  return socket.waitForReadyRead(static_cast<int>(patience.remainingTime()));
}

}  // namespace Ivra::Platform
