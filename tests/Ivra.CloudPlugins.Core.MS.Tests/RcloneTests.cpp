#include <gmock/gmock.h>
#include <QProcess>

#include "Support/Cloud/GraphServer.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

/// Another program's client of the real service, unchanged.
struct Rclone : testing::Test {
  /// What it prints. "cloud:" is the test cloud.
  QString Run(QStringList arguments) {
    QProcess process;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    for (const char* name : {"NO_PROXY", "no_proxy"}) environment.remove(name);
    environment.insert("HTTPS_PROXY", Server.ProxyAddress());
    process.setProcessEnvironment(environment);
    arguments << "--config" << (Home / "rclone.conf").ToString() << "--no-check-certificate" << "--retries=1"
              << "--low-level-retries=2";
    process.start("rclone", arguments);
    WaitUntil([&] { return process.state() == QProcess::NotRunning; });
    EXPECT_EQ(process.exitCode(), 0) << process.readAllStandardError().toStdString();
    return QString::fromUtf8(process.readAllStandardOutput());
  }

  void SetUp() override {
    Server.HasEmptyPages = false;
    Home.Write(
        "rclone.conf",
        "[cloud]\ntype = onedrive\ndrive_id = d1\ndrive_type = business\nchunk_size = 320k\n"
        R"(token = {"access_token":"t","token_type":"Bearer","refresh_token":"r","expiry":"2099-01-01T00:00:00Z"})");
  }

  TempFolder Home;
  GraphServer Server;
};

TEST_F(Rclone, FindsARealDrive) {
  Home.Write("here/a.txt", "small");
  Home.Write("here/Fair 2024/b + c.bin", QByteArray("0123456789").repeated(100'000));
  for (int i = 0; i < 5; ++i) Home.Write(QString("here/many/%1.txt").arg(i), QByteArray::number(i));
  const QString here = (Home / "here").ToString();

  Run({"copy", here, "cloud:"});
  EXPECT_EQ(Server.Tree(),
            "Fair 2024/ Fair 2024/b + c.bin a.txt many/ many/0.txt many/1.txt many/2.txt many/3.txt many/4.txt");
  EXPECT_EQ(Run({"lsf", "-R", "cloud:"}).split('\n', Qt::SkipEmptyParts).size(), 9);
  Run({"check", "--download", here, "cloud:"});
  Run({"moveto", "cloud:a.txt", "cloud:many/z.txt"});
  Run({"deletefile", "cloud:many/0.txt"});
  ASSERT_EQ(Server.Tree(),
            "Fair 2024/ Fair 2024/b + c.bin many/ many/1.txt many/2.txt many/3.txt many/4.txt many/z.txt");
  EXPECT_EQ(Server.ContentOf(*Server.Find("many/z.txt")), "small");
}

}  // namespace
}  // namespace Ivra::Testing
