#include <gtest/gtest.h>
#include <QCoreApplication>
#include <QProcess>

#include "Ivra.Platform/Storage/FilePath.h"
#include "Support/Audience/AudienceService.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

/// Our stand-in is only worth something if code that is not ours takes it for the real thing.
TEST(AudienceService, IsAHubToTheProtocolsOfficialClient) {
  AudienceService service;
  service.Rules.Redirects = true;
  const FilePath build = FilePath(QCoreApplication::applicationDirPath()).Parent().Parent();
  QProcess client;
  client.setProcessChannelMode(QProcess::MergedChannels);
  QByteArray output;
  QObject::connect(&client, &QProcess::readyRead, [&] {
    output += client.readAll();
    if (output == "cut\n") service.CutBoard();
  });
  client.start("node", {(build / "official-client/play.js").ToString(), service.Address().toString()});
  WaitUntil([&] { return client.state() == QProcess::NotRunning; });
  EXPECT_EQ(client.exitStatus(), QProcess::NormalExit) << client.errorString().toStdString();
  EXPECT_EQ(client.exitCode(), 0) << output.toStdString();
  EXPECT_EQ(output, "cut\n");
}

}  // namespace
}  // namespace Ivra::Testing
