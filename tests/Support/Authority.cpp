/*
 * Plays an OAuth sign-in with PKCE from both sides. Open catches the address meant for the
 * desktop's browser and calls the redirect address with a code or an error, as Behaviour says; the
 * token endpoint then redeems a code, a password or a refresh token. Visits and Redemptions are
 * more than a record: the last visit holds the challenge that a code must meet, and the number of
 * redemptions numbers the access tokens.
 */
#include "Support/Authority.h"

#include <QCryptographicHash>
#include <QDesktopServices>

#include "Ivra.Framework/Core/Json/JsonText.h"

namespace Ivra::Testing {
namespace {

// PKCE wants no padding: 32 bytes of hash give 43 characters, not 44.
QString ToBase64Url(const QByteArray& bytes) {
  return QString::fromLatin1(bytes.toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals));
}

}  // namespace

Authority::Authority() {
  // Holds for the whole process and finds the method by its name, so the destructor has to take it
  // back.
  QDesktopServices::setUrlHandler("http", this, "Open");
  for (const QString tenant : {"common", "partner"}) {
    Server.Route('/' + tenant + "/oauth2/v2.0/authorize", [this](const HttpRequest& request) -> HttpResponse {
      return {.Status = 302, .Headers = {{"Location", answerTo(Visits.emplace_back(request.Url)).toEncoded()}}};
    });
    Server.Route('/' + tenant + "/oauth2/v2.0/token", [this, tenant](const HttpRequest& request) {
      return redeem(tenant, QUrlQuery(QString::fromUtf8(request.Body)));
    });
  }
}

Authority::~Authority() { QDesktopServices::unsetUrlHandler("http"); }

bool Authority::HasIssued(const QByteArray& accessToken) const {
  // Text that is no number becomes 0 and is refused.
  const qulonglong number = accessToken.mid(7).toULongLong();
  return accessToken.startsWith("access-") && number > 0 && number <= Redemptions.size();
}

void Authority::Open(const QUrl& address) {
  const QUrlQuery& visit = Visits.emplace_back(address);
  if (Behaviour != User::WalksAway) _browser.get(QNetworkRequest(answerTo(visit)));
}

QUrl Authority::answerTo(const QUrlQuery& visit) const {
  const QString answer = Behaviour == User::SignsIn ? "code=granted" : "error=access_denied";
  return visit.queryItemValue("redirect_uri", QUrl::FullyDecoded) + "/?" + answer +
         "&state=" + visit.queryItemValue("state");
}

HttpResponse Authority::redeem(const QString& tenant, const QUrlQuery& form) {
  // Recorded before the check, so refusals count too: after one, the next token is "access-2".
  Redemptions.push_back(form);
  const QByteArray proof =
      QCryptographicHash::hash(form.queryItemValue("code_verifier").toLatin1(), QCryptographicHash::Sha256);
  // The field that is present selects the kind of grant, password first. A code needs an earlier
  // visit, whose challenge must equal the hash of the verifier.
  const bool isGranted = form.hasQueryItem("password") ? form.queryItemValue("password") == "pass"
                         : form.hasQueryItem("code")
                             ? form.queryItemValue("code") == "granted" &&
                                   ToBase64Url(proof) == Visits.back().queryItemValue("code_challenge")
                             : HonoursRefreshTokens && form.queryItemValue("refresh_token") == "refresh-secret";
  if (!isGranted) return {.Status = 400, .Body = R"({"error":"invalid_grant"})"};

  const JsonObject claims{{"oid", UserName}, {"tid", tenant}, {"preferred_username", UserName}, {"name", "Ada Byron"}};
  return {.Body = PrintJson(JsonObject{{"access_token", "access-" + QString::number(Redemptions.size())},
                                       {"refresh_token", "refresh-secret"},
                                       {"expires_in", 3600},
                                       {"id_token", "head." + ToBase64Url(PrintJson(claims)) + ".signature"}})};
}

}  // namespace Ivra::Testing
