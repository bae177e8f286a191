#include <gmock/gmock.h>
#include <unistd.h>

#include "Ivra.Platform/Engines.h"
#include "Ivra.Platform/Processes/ProgramWatch.h"
#include "Ivra.Platform/Processes/StartAnew.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

TEST(Update, BringsNoEngineToTheProgramThatRunsOn) {
  static int told = 0;
  Platform::SetReplacedEngineHandler([] { ++told; });
  EXPECT_TRUE(Platform::LoadEngine("QtLiveMedia"));
  EXPECT_EQ(told, 0);
  EXPECT_THAT([] { Platform::LoadEngine("UpdatedEngine"); },
              testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("is of another version: 1.0.65535")));
  EXPECT_EQ(told, 1);
}

TEST(Update, IsToldOnceWhenAnotherFileHasTakenTheProgramsPlace) {
  const TempFolder bin;
  const FilePath program = bin.Write("kova", "old");
  int told = 0;
  const Platform::ProgramWatch watch(program, [&] { ++told; });
  const auto install = [&] {
    bin.Write("kova.new", "new");
    ASSERT_EQ(rename(qPrintable((bin / "kova.new").ToString()), qPrintable(program.ToString())), 0);
  };
  bin.Write("other");
  Settle();
  EXPECT_EQ(told, 0);
  install();
  WaitUntil([&] { return told > 0; });
  install();
  Settle();
  EXPECT_EQ(told, 1);
}

TEST(Update, LetsTheNewProgramGoOnInThisProcessAsThisOneBegan) {
  const TempFolder bin;
  const FilePath program = bin.Write("kova", R"(#!/bin/sh
[ -z "$MADE_BY_THE_OLD_ONE" ] && [ -n "$PATH" ] && [ ! -e /proc/$$/fd/99 ] && exit 7)");
  QFile::setPermissions(program.ToString(), QFile::ReadOwner | QFile::ExeOwner);
  const auto start = [&](const FilePath& next) {
    qputenv("MADE_BY_THE_OLD_ONE", "1");
    dup2(STDERR_FILENO, 99);
    Platform::StartAnew(next);
    std::_Exit(1);
  };
  EXPECT_EXIT(start(program), testing::ExitedWithCode(7), "");
  EXPECT_EXIT(start(bin / "gone"), testing::ExitedWithCode(1), "");
}

}  // namespace
}  // namespace Ivra::Testing
