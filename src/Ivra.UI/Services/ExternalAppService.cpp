/*
 * Starts a helper program and answers the requests it sends back through a line server.
 * LaunchAsync makes a fresh token and passes it, with the server's address, in the helper's
 * environment. A connection's first line has to be such a token; later lines go to answerAsync,
 * which takes the first member of the JSON object, lets findHandler choose who answers, and
 * replies with one line of JSON.
 */
#include "Ivra.UI/Services/ExternalAppService.h"

#include <QProcess>
#include <QRandomGenerator>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI {
namespace {

using Platform::LineServer;

constexpr Logger logger{"ExternalAppService"};

// 32 random bytes as 64 hex digits: plain text, so it fits an environment variable and a line of
// the protocol.
QByteArray newToken() {
  std::array<quint32, 8> bits;
  QRandomGenerator::system()->generate(bits.begin(), bits.end());
  return QByteArray(reinterpret_cast<const char*>(bits.data()), sizeof bits).toHex();
}

/// What is no object counts as an empty one.
JsonMember requestIn(const QByteArray& line) {
  const std::optional<Json> message = TryParseJson(line);
  const JsonObject* pairs = message ? message->AsObject() : nullptr;
  // Without a member the name is empty, which findHandler matches to nothing, so even a malformed
  // line gets an error reply.
  return pairs && !pairs->IsEmpty() ? *pairs->begin() : JsonMember();
}

}  // namespace

ExternalAppService::ExternalAppService() : _helper(FilePath(QCoreApplication::applicationDirPath()) / "kova-helper") {}

void ExternalAppService::RegisterRequestHandler(const QString& key, RequestHandler handler) {
  _requestHandlers[key] = std::move(handler);
}

void ExternalAppService::RegisterExtension(const QString& key,
                                           std::shared_ptr<Sdk::IExternalServiceExtension> extension) {
  logger.Debug("Register external service extension with key " + key);
  // emplace leaves an existing entry alone, so the first extension keeps the key.
  // RegisterRequestHandler replaces instead.
  if (!_extensions.emplace(key, std::move(extension)).second)
    throw ArgumentException("Another extension has the key \"" + key + "\".");
}

Task<> ExternalAppService::LaunchAsync(QString scenario) {
  logger.Info("Launch external helper with scenario " + scenario);
  const QByteArray token = newToken();
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("KOVA_HELPER_SOCKET", listen());
  environment.insert("KOVA_HELPER_TOKEN", QString::fromLatin1(token));

  QProcess helper;
  helper.setProgram(_helper.ToString());
  helper.setArguments({scenario});
  helper.setProcessEnvironment(environment);
  if (!helper.startDetached()) throw NotSupportedException(Res::Get("ExternalApp.NoHelper"));
  // A token counts only once the helper has started; a failed launch leaves none behind.
  _unusedTokens << token;
  co_return;
}

QString ExternalAppService::listen() {
  const auto converse = [this, isAdmitted = false](const QByteArray& line, const LineServer::Reply& reply) mutable {
    if (isAdmitted) return Safe::Forget("OnAppServiceRequestReceived", answerAsync(line, reply));
    // remove() tests and uses up the token in one step, so a second connection with the same token
    // is refused.
    isAdmitted = _unusedTokens.remove(line);
    if (!isAdmitted) logger.Warn("A connection without a valid token was refused.");
    reply(isAdmitted ? std::optional<QByteArray>("{}") : std::nullopt);
  };
  // Later launches reuse the server; the process id keeps two running programs from sharing a
  // name.
  if (!_server) _server.emplace("kova-helper-" + QString::number(QCoreApplication::applicationPid()), converse);
  return _server->Address();
}

ExternalAppService::RequestHandler ExternalAppService::findHandler(const QString& key) const {
  // An extension goes before a handler with the same key. A blank key finds nothing, and a handler
  // is found only if its key starts with "kova.".
  if (const auto found = _extensions.find(key); found != _extensions.end() && !key.trimmed().isEmpty())
    return std::bind_front(&Sdk::IExternalServiceExtension::HandleRequestAsync, found->second);
  const auto found = _requestHandlers.find(key);
  return found != _requestHandlers.end() && key.startsWith("kova.") ? found->second : nullptr;
}

/// Only keys are logged: the values may be somebody's mail.
Task<> ExternalAppService::answerAsync(QByteArray line, LineServer::Reply reply) const {
  const JsonMember request = requestIn(line);
  logger.Debug("Request received " + request.Name);
  const RequestHandler handler = findHandler(request.Name);
  JsonObject response;
  if (!handler) {
    const QString error = "No handler for key \"" + request.Name + '"';
    logger.Warn(error);
    response.Set("error", error);
  } else {
    try {
      const QString answer = co_await handler(request.Value.AsString() ? *request.Value.AsString() : QString());
      // A null answer becomes JSON null, while an empty text stays "".
      response.Set(request.Name, answer.isNull() ? Json() : Json(answer));
    } catch (...) {
      logger.Error("Failed to handle request " + request.Name, std::current_exception());
      response = {{"error", "Failed to handle request"}, {"exception", MessageOf(std::current_exception())}};
    }
  }
  reply(PrintJson(response));
}

}  // namespace Ivra::UI
