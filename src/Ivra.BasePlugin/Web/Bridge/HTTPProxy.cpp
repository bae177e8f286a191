#include "Ivra.BasePlugin/Web/Bridge/HTTPProxy.h"

#include <QNetworkReply>
#include <QRegularExpression>
#include <QStringDecoder>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Web/HttpReply.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Milliseconds Patience = 100s;
constexpr int MostRedirects = 20;

/// Of its own: the application's client knows the application's cookies.
QNetworkAccessManager& client() {
  static const QPointer<QNetworkAccessManager> manager = new QNetworkAccessManager(QCoreApplication::instance());
  return *manager;
}

bool isSameSite(const QUrl& a, const QUrl& b) { return HaveSameOrigin(a, b) && a.userInfo() == b.userInfo(); }

/// With ".." and its escapes resolved, as a server would. Nothing for a path that hides one of them still.
std::optional<QUrl> tidy(QUrl address) {
  QString path = address.path(QUrl::FullyEncoded);
  path.replace(QRegularExpression("%2e", QRegularExpression::CaseInsensitiveOption), ".");
  static const QRegularExpression separators("%2f|%5c|\\\\", QRegularExpression::CaseInsensitiveOption);
  if (path.contains(separators) && QString(path).replace(separators, "/").split('/').contains(".."))
    return std::nullopt;
  address.setPath(path, QUrl::TolerantMode);
  return address.adjusted(QUrl::NormalizePathSegments | QUrl::RemoveFragment);
}

bool isOneOf(const QString& name, std::initializer_list<QStringView> names) {
  return std::ranges::any_of(names, [&](QStringView each) { return name.compare(each, Qt::CaseInsensitive) == 0; });
}

/// What a method or a header may be called.
bool isToken(const QString& name) {
  static const QRegularExpression form(QRegularExpression::anchoredPattern("[!#$%&'*+.^_`|~0-9A-Za-z-]+"));
  return form.match(name).hasMatch();
}

/// In the encoding that the answer names, else in the one that its first bytes tell.
QString readText(QNetworkReply* reply) {
  const QByteArray body = reply->readAll();
  const QString type = reply->header(QNetworkRequest::ContentTypeHeader).toString();
  const QString charset =
      type.section("charset=", 1, 1, QString::SectionCaseInsensitiveSeps).section(u';', 0, 0).remove(u'"').trimmed();
  QStringDecoder decoder(charset.toLatin1().constData());
  if (!decoder.isValid() || charset.isEmpty())
    decoder = QStringDecoder(QStringConverter::encodingForData(body).value_or(QStringConverter::Utf8));
  return decoder(body);
}

}  // namespace

struct HTTPProxy::Request {
  QByteArray Method;
  QUrl Address;
  QMap<QString, QString> Headers;
  QByteArray Body;

  /// Throws for headers that a page may not set.
  QNetworkRequest ToNetwork() const;
  /// Becomes the one that follows a redirection of that status.
  void GoOnTo(const QUrl& address, int status);
};

QNetworkRequest HTTPProxy::Request::ToNetwork() const {
  QNetworkRequest sent(Address);
  sent.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
  sent.setAttribute(QNetworkRequest::CookieLoadControlAttribute, QNetworkRequest::Manual);
  sent.setAttribute(QNetworkRequest::CookieSaveControlAttribute, QNetworkRequest::Manual);
  sent.setAttribute(QNetworkRequest::AuthenticationReuseAttribute, QNetworkRequest::Manual);
  QString mediaType = "text/plain";
  for (const auto& [name, value] : Headers.asKeyValueRange()) {
    const bool isBroken = !isToken(name) || value.contains(u'\n') || value.contains(u'\r');
    if (isBroken || isOneOf(name, {u"Host", u"Content-Length", u"Transfer-Encoding", u"Connection"}))
      throw ArgumentException("The header \"" + name + "\" is not allowed.");
    if (isOneOf(name, {u"Content-Type"}))
      mediaType = value;
    else
      sent.setRawHeader(name.toLatin1(), value.toUtf8());
  }
  if (Body.isEmpty()) return sent;
  if (mediaType.contains(u';') || mediaType.count(u'/') != 1)
    throw ArgumentException("\"" + mediaType + "\" is no media type.");
  sent.setHeader(QNetworkRequest::ContentTypeHeader, mediaType + "; charset=utf-8");
  return sent;
}

void HTTPProxy::Request::GoOnTo(const QUrl& address, int status) {
  if (!isSameSite(address, Address))
    for (const QString& name : Headers.keys())
      if (isOneOf(name, {u"Authorization", u"Cookie"})) Headers.remove(name);
  if (status == 303 || ((status == 301 || status == 302) && Method == "POST")) {
    if (Method != "HEAD") Method = "GET";
    Body.clear();
  }
  Address = address;
}

void HTTPProxy::AddWhiteList(const QStringList& hosts) {
  static const QRegularExpression bareHost("^[^/?#@:\\s]+$");
  for (const QString& host : hosts) {
    const QUrl address(bareHost.match(host).hasMatch() ? "http://" + host + '/' : host, QUrl::StrictMode);
    if (const auto clean = IsWebAddress(address) ? tidy(address) : std::nullopt) _allowed.append(*clean);
  }
}

bool HTTPProxy::isAllowed(const QUrl& address) const {
  return std::ranges::any_of(_allowed, [&](const QUrl& allowed) {
    const QString folder = allowed.path(QUrl::FullyEncoded).section(u'/', 0, -2) + u'/';
    const QString path = address.path(QUrl::FullyEncoded);
    return isSameSite(allowed, address) && (path.isEmpty() ? QString("/") : path).startsWith(folder);
  });
}

void HTTPProxy::SendHTTPRequest(const QString& method, const QString& url, const QString& headersJson,
                                const QString& content, const QString& functionName) {
  HTTPResponseCallback answer{.FunctionName = functionName, .StatusCode = {}, .Headers = {}, .Content = {}};
  const auto refuse = [&](const char* status) {
    answer.StatusCode = status;
    ResponseReceived.Raise(answer);
  };
  if (method.isEmpty()) return refuse("405");
  if (!isToken(method)) throw ArgumentException("\"" + method + "\" is no method.");
  const QUrl asked(url, QUrl::StrictMode);
  if (!asked.isValid() || asked.isRelative()) return refuse("400");
  const std::optional<QUrl> address = IsWebAddress(asked) ? tidy(asked) : std::nullopt;
  if (!address || !isAllowed(*address)) return refuse("403");
  const auto parsed = TryParseJson(QStringView(headersJson.trimmed().isEmpty() ? QString("{}") : headersJson));
  const auto headers = parsed && parsed->AsObject() ? TryFromJson<QMap<QString, QString>>(*parsed) : std::nullopt;
  if (!headers) return refuse("400");

  Safe::Forget("send", sendAsync({method.toUpper().toLatin1(), *address, *headers, content.toUtf8()}, answer));
}

Task<> HTTPProxy::sendAsync(Request request, HTTPResponseCallback answer) {
  const auto self = shared_from_this();
  const auto fail = [&](const char* status, const QString& why) {
    answer.StatusCode = status;
    answer.Content = why;
    self->ResponseReceived.Raise(answer);
  };
  const auto refuse = [&] {
    answer.StatusCode = "403";
    self->ResponseReceived.Raise(answer);
  };
  Milliseconds end = Clock::Current().Elapsed() + Patience;
  for (int redirects = 0;; ++redirects) {
    const Milliseconds start = Clock::Current().Elapsed();
    if (self->Ask && !co_await self->Ask(request.Address.authority().section(u'@', -1))) co_return refuse();
    end += Clock::Current().Elapsed() - start;  // Users may take their time.
    QNetworkRequest sent;
    try {
      sent = request.ToNetwork();
    } catch (const ArgumentException& refusal) {
      co_return fail("500", refusal.what());
    }
    const Framework::HttpReply reply(client().sendCustomRequest(sent, request.Method, request.Body));
    QObject::connect(reply.operator->(), &QNetworkReply::downloadProgress, reply.operator->(),
                     [raw = reply.operator->()](qint64 received, qint64 total) {
                       if (std::max(received, total) > LargestAnswer) raw->abort();
                     });
    const auto failure = co_await FailureOf(
        WithTimeout(reply.WholeAsync(), std::max(1ms, end - Clock::Current().Elapsed()), "No answer came in time."));
    if (failure) co_return fail("---", MessageOf(failure));
    if (reply.Status() == 0 || reply->error() == QNetworkReply::OperationCanceledError)
      co_return fail("---", reply->error() == QNetworkReply::OperationCanceledError ? "The answer is too large."
                                                                                    : reply->errorString());

    const QUrl target = reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
    if (!target.isEmpty() && redirects < MostRedirects) {
      const QUrl next = request.Address.resolved(target);
      const std::optional<QUrl> address = IsWebAddress(next) ? tidy(next) : std::nullopt;
      const bool becomesPlain = address && request.Address.scheme() == u"https" && address->scheme() != u"https";
      if (!address || becomesPlain || !self->isAllowed(*address)) co_return refuse();
      request.GoOnTo(*address, reply.Status());
      continue;
    }

    QMap<QString, QString> headers;
    for (const QByteArray& name : reply->rawHeaderList())
      if (!name.toLower().startsWith("content-"))
        headers[QString::fromLatin1(name)] = QString::fromUtf8(reply->rawHeader(name)).replace(u'\n', u',');
    if (!headers.isEmpty()) answer.Headers = headers;
    answer.Content = readText(reply.operator->());
    answer.StatusCode = QString::number(reply.Status());
    co_return self->ResponseReceived.Raise(answer);
  }
}

}  // namespace Ivra::BasePlugin
