#include <gmock/gmock.h>

#include "Ivra.Platform/Engines.h"
#include "Ivra.Platform/Processes/ProgramWatch.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

TEST(Update, BringsNoEngineToTheProgramThatRunsOn) {
  EXPECT_TRUE(Platform::LoadEngine("QtLiveMedia"));
  EXPECT_THAT([] { Platform::LoadEngine("UpdatedEngine"); },
              testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("is of another version: 1.0.65535")));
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

}  // namespace
}  // namespace Ivra::Testing
