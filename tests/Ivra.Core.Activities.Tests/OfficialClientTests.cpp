#include <gtest/gtest.h>
#include <QCoreApplication>
#include <QFile>
#include <QProcess>

#include "Ivra.Platform/Storage/FilePath.h"
#include "Support/Audience/AudienceService.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

/// Our stand-in is only worth something if code that is not ours takes it for the real thing.
TEST(AudienceService, IsAHubToTheProtocolsOfficialClient) {
  const FilePath folder = FilePath(QCoreApplication::applicationDirPath()).Parent().Parent() / "official-client";
  if (!QFile::exists((folder / "node_modules/.package-lock.json").ToString()))
    GTEST_SKIP() << "npm could not fetch the client.";
  AudienceService service;
  service.Rules.Redirects = true;
  QProcess client;
  client.setProcessChannelMode(QProcess::MergedChannels);
  QByteArray output;
  QObject::connect(&client, &QProcess::readyRead, [&] {
    output += client.readAll();
    if (output == "cut\n") service.CutBoard();
  });
  client.start("node", {(folder / "play.js").ToString(), service.Address().toString()});
  WaitUntil([&] { return client.state() == QProcess::NotRunning; });
  EXPECT_EQ(client.exitStatus(), QProcess::NormalExit) << client.errorString().toStdString();
  EXPECT_EQ(client.exitCode(), 0) << output.toStdString();
  EXPECT_EQ(output, "cut\n");
}

}  // namespace
}  // namespace Ivra::Testing
