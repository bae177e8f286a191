#include "Ivra.Core.UI/Services/Accounts/Internal/BrowserSignIn.h"

#include <QCryptographicHash>
#include <QDesktopServices>
#include <QRandomGenerator>
#include <QTcpServer>
#include <QTcpSocket>
#include <QUrlQuery>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Core::UI {
namespace {

constexpr qint64 LongestRequest = 32 << 10;

QString ToBase64Url(const QByteArray& bytes) {
  return QString::fromLatin1(bytes.toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals));
}

QString NewSecret() {
  std::array<quint32, 8> words;
  QRandomGenerator::system()->generate(words.begin(), words.end());
  return ToBase64Url(QByteArray(reinterpret_cast<const char*>(words.data()), sizeof words));
}

/// Any program on this machine can connect: only a request that knows the state is the authority's answer.
void Serve(QTcpSocket* socket, const QString& state, const TaskSource<QUrlQuery>& answer) {
  socket->setReadBufferSize(LongestRequest);
  QObject::connect(socket, &QTcpSocket::readyRead, [socket, state, answer] {
    if (!socket->peek(LongestRequest).contains("\r\n\r\n")) return;
    const QByteArray target = socket->readAll().split(' ').value(1).replace('+', "%20");
    const QUrlQuery query(QUrl::fromEncoded(target));
    if (query.queryItemValue("state") == state) {
      socket->write("HTTP/1.1 200 OK\r\nContent-Type: text/plain; charset=utf-8\r\nConnection: close\r\n\r\n" +
                    Res::Get("Accounts.ReturnToApplication").toUtf8());
      answer.SetResult(query);
    } else {
      socket->write("HTTP/1.1 400 Bad Request\r\nConnection: close\r\n\r\n");
    }
    socket->flush();
    socket->disconnectFromHost();
  });
}

}  // namespace

QByteArray EncodeForm(const FormFields& fields) {
  QByteArrayList pairs;
  for (const auto& [name, value] : fields.asKeyValueRange())
    pairs.append(name.toLatin1() + '=' + QUrl::toPercentEncoding(value));
  return pairs.join('&');
}

Task<FormFields> AuthorizeInBrowserAsync(QUrl endpoint, FormFields question, std::stop_token token) {
  QTcpServer listener;
  if (!listener.listen(QHostAddress::LocalHost)) throw Exception(listener.errorString());
  const QString state = NewSecret(), verifier = NewSecret();
  const QString wayBack = "http://localhost:" + QString::number(listener.serverPort());
  const TaskSource<QUrlQuery> answer;
  QObject::connect(&listener, &QTcpServer::newConnection, [&] {
    while (QTcpSocket* socket = listener.nextPendingConnection()) Serve(socket, state, answer);
  });

  question.insert({
      {"response_type", "code"},
      {"redirect_uri", wayBack},
      {"state", state},
      {"code_challenge", ToBase64Url(QCryptographicHash::hash(verifier.toLatin1(), QCryptographicHash::Sha256))},
      {"code_challenge_method", "S256"},
  });
  endpoint.setQuery(QString::fromLatin1(EncodeForm(question)));
  if (!QDesktopServices::openUrl(endpoint)) throw Exception(Res::Get("Accounts.NoBrowser"));

  const QUrlQuery query = co_await WaitAsync(answer.GetTask(), std::move(token));
  const auto field = [&](const char* name) { return query.queryItemValue(name, QUrl::FullyDecoded); };
  if (field("error") == "access_denied") throw OperationCanceledException();
  if (field("code").isEmpty()) throw Exception(Format("{0} ({1})", field("error_description"), field("error")));
  co_return {{"grant_type", "authorization_code"},
             {"code", field("code")},
             {"redirect_uri", wayBack},
             {"code_verifier", verifier}};
}

}  // namespace Ivra::Core::UI
