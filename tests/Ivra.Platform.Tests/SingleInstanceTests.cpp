#include "Ivra.Platform/Processes/SingleInstance.h"

#include <future>

#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Platform {
namespace {

using namespace Testing;
using Outcome = SingleInstance::Outcome;

/// As another process would, while this one's event loop runs.
Outcome StartAgain(const TempFolder& profile, const Invocation& invocation) {
  auto outcome = std::async(std::launch::async, [&] {
    return SingleInstance(profile.Path(), {}).ClaimOrHandOver(invocation, QDeadlineTimer(30'000));
  });
  WaitUntil([&] { return outcome.wait_for(std::chrono::milliseconds(1)) == std::future_status::ready; });
  return outcome.get();
}

TEST(SingleInstance, HandsArgumentsOverAsTheyAreAndOnlyWithinOneProfile) {
  const TempFolder profile, other;
  std::vector<Invocation> heard;
  SingleInstance first(profile.Path(), [&](const Invocation& invocation) { return heard.push_back(invocation), true; });
  ASSERT_TRUE(first.TryClaim());

  const Invocation odd{{"two words.png", "", "line\nbreak", "100%25 é"}, FilePath("/my shows"), "token_TIME1"};
  EXPECT_EQ(StartAgain(profile, odd), Outcome::HandedOver);
  EXPECT_EQ(StartAgain(other, odd), Outcome::Claimed);
  EXPECT_EQ(heard, std::vector{odd});
}

TEST(SingleInstance, LetsNoOtherUserIntoTheProfile) {
  const TempFolder home;
  const QString old = home.Path().ToString(), fresh = (home.Path() / "fresh").ToString();
  QFile::setPermissions(old, QFile::Permissions(0x7755));
  for (const QString& profile : {old, fresh}) {
    ASSERT_TRUE(SingleInstance(FilePath(profile), {}).TryClaim());
    EXPECT_EQ(QFile::permissions(profile) & 0x0077, 0) << profile.toStdString();
  }
}

TEST(SingleInstance, WaitsForAnOwnerThatIsEndingButNotForEverForOneThatHangs) {
  const TempFolder profile;
  std::optional<SingleInstance> first;
  first.emplace(profile.Path(), [&](const Invocation&) {
    QMetaObject::invokeMethod(qApp, [&] { first.reset(); }, Qt::QueuedConnection);
    return false;
  });
  ASSERT_TRUE(first->TryClaim());
  EXPECT_EQ(StartAgain(profile, {}), Outcome::Claimed);
  Settle();

  SingleInstance hanging(profile.Path(), {});
  ASSERT_TRUE(hanging.TryClaim());
  EXPECT_EQ(SingleInstance(profile.Path(), {}).ClaimOrHandOver({}, QDeadlineTimer(50)), Outcome::NoAnswer);
}

}  // namespace
}  // namespace Ivra::Platform
