#include <gmock/gmock.h>
#include <QSslKey>
#include <QSslServer>

#include "Ivra.Core.Activities/Hub/HubConnection.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Support/Cloud/TlsIdentity.h"
#include "Support/HttpServer.h"
#include "Support/Waiting.h"

namespace Ivra::Core::Activities {
namespace {

/// Why the hub at the address was not reached.
std::string failureOf(const QUrl& hub) {
  const auto line = std::make_shared<HubConnection>(std::make_shared<Framework::HttpClientService>());
  try {
    Testing::WaitFor(line->ConnectAsync({hub, "token"}));
  } catch (const HubException& failure) {
    return failure.what();
  }
  return "";
}

TEST(HubConnection, TrustsNoStrangerAndNeverLeavesASecureLine) {
  Testing::HttpServer hub;
  const QByteArray way = R"({"url": ")" + hub.Address("/open").toEncoded() + R"(", "accessToken": "another"})";
  hub.Route("/secure/negotiate", {.Body = way});
  hub.Route("/open/negotiate", {.Body = "{}"});
  QSslConfiguration identity = QSslConfiguration::defaultConfiguration();
  identity.setPrivateKey(QSslKey(Testing::TlsPrivateKey, QSsl::Ec));
  identity.setLocalCertificate(QSslCertificate(Testing::TlsCertificate));
  QSslServer door;
  door.setSslConfiguration(identity);
  ASSERT_TRUE(door.listen(QHostAddress::LocalHost));
  QObject::connect(&door, &QTcpServer::pendingConnectionAvailable, [&] {
    while (QTcpSocket* socket = door.nextPendingConnection()) hub.Serve(socket);
  });
  const QUrl secure("https://127.0.0.1:" + QString::number(door.serverPort()) + "/secure");

  EXPECT_THAT(failureOf(secure), testing::HasSubstr("SslHandshakeFailedError"));
  EXPECT_THAT(hub.Requests(), testing::IsEmpty());

  const QSslConfiguration careful = QSslConfiguration::defaultConfiguration();
  QSslConfiguration trusting = careful;
  trusting.setPeerVerifyMode(QSslSocket::VerifyNone);
  QSslConfiguration::setDefaultConfiguration(trusting);
  EXPECT_THAT(failureOf(secure), testing::HasSubstr("insecure address"));
  EXPECT_EQ(hub.Requests().size(), 1);
  QSslConfiguration::setDefaultConfiguration(careful);
}

}  // namespace
}  // namespace Ivra::Core::Activities
