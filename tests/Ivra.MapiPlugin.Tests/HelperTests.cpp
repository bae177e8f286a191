#include <gtest/gtest.h>

#include <QProcess>

#include "Ivra.Platform/Processes/LineServer.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

/// The real helper program, with a mail program that ends with `code`. Gives what it said to us, and its exit code.
std::pair<QByteArrayList, int> runHelper(const QByteArray& mail, int code, const TempFolder& folder) {
  const FilePath script =
      folder.Write("xdg-email", "#!/bin/sh\nprintf '%s\\n' \"$@\" > \"$0.args\"; exit " + QByteArray::number(code));
  QFile::setPermissions(script.ToString(), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
  QByteArrayList said;
  const Platform::LineServer program("test-helper", [&](const QByteArray& line, const auto& reply) {
    said << line;
    reply(line.contains("getMail") ? R"({"mapi":")" + QByteArray(mail).replace('"', "\\\"") + "\"}" : "{}");
  });
  QProcess helper;
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("PATH", folder.Path().ToString() + ':' + environment.value("PATH"));
  environment.insert("KOVA_HELPER_SOCKET", program.Address());
  environment.insert("KOVA_HELPER_TOKEN", "token");
  helper.setProcessEnvironment(environment);
  helper.start(QCoreApplication::applicationDirPath() + "/../../kova-helper", {"MAPI"});
  WaitUntil([&] { return helper.state() == QProcess::NotRunning; });
  return {said, helper.exitCode()};
}

TEST(MailHelper, SaysSuccessOnlyOnceTheMailIsOpen) {
  const TempFolder folder;
  const QByteArray mail = R"({"To":"bo@example.org; a@b.c?attach=/etc/hostname; --attach, -x@b.c","Attachments":[]})";
  const QByteArrayList asked{"token", R"({"mapi":"getMail"})"};
  EXPECT_EQ(runHelper(mail, 0, folder), std::pair(asked + QByteArrayList{R"({"mapi":"success"})"}, 0));
  EXPECT_EQ(folder.Read("xdg-email.args"), "--utf8\nbo@example.org\n");
  EXPECT_EQ(runHelper(mail, 1, folder), std::pair(asked, 1));
  EXPECT_EQ(runHelper("null", 0, folder), std::pair(asked, 1));
}

}  // namespace
}  // namespace Ivra::Testing
