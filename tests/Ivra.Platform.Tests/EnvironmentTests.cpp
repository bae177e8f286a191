#include "Ivra.Platform/Environment.h"

#include <gtest/gtest.h>
#include <unistd.h>
#include <QCoreApplication>
#include <QDir>
#include <QTemporaryDir>
#include <csignal>

#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.Platform/DeviceInformation.h"
#include "Ivra.Platform/Processes/EndRequests.h"
#include "Ivra.Platform/Processes/HandOver.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Platform {
namespace {

TEST(PackageVersion, IsReadAsFarAsItHoldsNumbers) {
  const std::pair<const char*, const char*> cases[] = {
      {"3.2.1.7.9", "3.2.1.7"}, {" 3 .2", "3.2.0.0"}, {"3.x.1", "3.0.0.0"}, {"0.9.1", ""}, {"70000.1", ""}, {"..", ""}};
  for (const auto& [text, expected] : cases) {
    const auto version = ToPackageVersion(text);
    EXPECT_EQ(version ? version->AsString(true) : "", expected) << text;
  }
  EXPECT_GT(ToPackageVersion("2"), ToPackageVersion("1.9.9.9"));
}

TEST(Environment, AMachineWithoutALanguageSpeaksEnglish) {
  EXPECT_EQ(Environment::GetCurrentCultureInfo().name(), "en_US");
}

TEST(Environment, AComputerIsSharedWhereItsUserMayNotLookWhetherItIs) {
  const QString settings = ApplicationData::SharedLocalFolder().ToString();
  EXPECT_FALSE(Environment::IsSharedComputer());
  QDir().mkpath(settings);
  EXPECT_FALSE(Environment::IsSharedComputer());
  QFile::setPermissions(settings, {});
  const bool wasRoot = seteuid(65534) == 0;  // Who may look everywhere.
  EXPECT_TRUE(Environment::IsSharedComputer());
  if (wasRoot) EXPECT_EQ(seteuid(0), 0);
  QFile::setPermissions(settings, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

TEST(DeviceInformation, OnlyTheWholeWordMakesANetworkStream) {
  EXPECT_TRUE(DeviceInformation{.Name = "Virtual ndi Video"}.IsNdiDevice());
  EXPECT_FALSE(DeviceInformation{.Name = "Indigo camera"}.IsNdiDevice());
}

TEST(HandOver, WhatNoProgramTakesIsNoSuccess) {
  for (const char* helper : {"true", "false", "no such program"}) {
    std::optional<bool> answer;
    HandOver(helper, {}, [&](bool isTaken) { answer = isTaken; });
    while (!answer) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    EXPECT_EQ(*answer, QByteArray(helper) == "true") << helper;
  }
}

TEST(HandOver, AHelperThatLastsHasProbablyFoundAProgramAndTellsIfItHasNot) {
  const QTemporaryDir folder;
  const QString file = folder.filePath("go on");
  QStringList told;
  const auto answer = [&](bool isTaken) {
    told << (isTaken ? "taken" : "refused");
    EXPECT_TRUE(QFile(file).open(QFile::WriteOnly));
  };
  const QString script = "until [ -e \"$0\" ]; do sleep 0.01; done; kill -9 $$";
  HandOver("sh", {"-c", script, file}, answer, [&] { told << "failed late"; }, std::chrono::milliseconds(0));
  while (told.size() < 2) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  QCoreApplication::processEvents();
  EXPECT_EQ(told, QStringList({"taken", "failed late"}));
}

TEST(EndRequests, AreHeardAndDoNotEndTheProgramAtOnce) {
  bool isAsked = false;
  const EndRequests requests([&] { isAsked = true; });
  std::raise(SIGTERM);
  while (!isAsked) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

}  // namespace
}  // namespace Ivra::Platform
