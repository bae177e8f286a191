/*
 * Checks how PlatformService presents the current user and when MicrosoftStoreService wants to ask
 * for a review. The first test changes the computer's state through a file on disk; the second
 * counts launches and moves a manual clock, so the order of its steps matters.
 */
#include <gmock/gmock.h>

#include "Ivra.Core.UI/Services/MicrosoftStoreService.h"
#include "Ivra.Core.UI/Services/PlatformService.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Support/ManualClock.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using namespace Core::UI;
using testing::ElementsAre;

TEST(PlatformService, KnowsTheUserButNoNameOrAddressOnASharedComputer) {
  // Builds a new service on each call, so that the file written between the two calls is taken
  // into account.
  const auto identify = [] {
    const auto platform = MakeShared<PlatformService>();
    WaitFor(platform->InitializeAsync([] { return Platform::Environment::User{"ada@example.org", "Ada Byron"}; }));
    return QStringList{platform->CurrentUser()->Fullname, platform->TryGetValue<QString>("user.email").value_or("-")};
  };
  EXPECT_THAT(identify(), ElementsAre("Ada Byron", "ada@example.org"));
  Disk::CreateFolder(ApplicationData::SharedLocalFolder());
  // An empty file is enough: its presence puts the address behind the device name and leaves
  // user.email without a value, hence "-".
  Disk::WriteSafely(ApplicationData::SharedLocalFolder() / "shared-pc", QByteArray());
  EXPECT_THAT(identify(), ElementsAre(Platform::Environment::DeviceName() + "\\ada@example.org", "-"));
}

TEST(StoreRating, AsksAfterEnoughUseAndNeverAfterAReview) {
  ManualClock clock;
  // Captured by reference, so the assignment further down changes what the next request reports.
  auto answer = RateAndReviewStatus::CanceledByUser;
  MicrosoftStoreService store([&] { return TaskFromResult(answer); });
  for (int launch = 0; launch < 19; ++launch) store.Initialize();
  clock.Advance(std::chrono::days(11));
  MicrosoftStoreService().Initialize();
  EXPECT_FALSE(store.ShouldAskForReview());
  // Eleven days have passed, but 19 launches were too few; this twentieth one tips it.
  store.Initialize();
  EXPECT_TRUE(store.ShouldAskForReview());
  EXPECT_FALSE(MicrosoftStoreService().ShouldAskForReview());

  WaitFor(store.RequestRateAndReviewAppAsync());
  EXPECT_FALSE(store.ShouldAskForReview());
  clock.Advance(std::chrono::days(11));
  EXPECT_TRUE(store.ShouldAskForReview());

  answer = RateAndReviewStatus::Succeeded;
  WaitFor(store.RequestRateAndReviewAppAsync());
  clock.Advance(std::chrono::days(11));
  EXPECT_FALSE(store.ShouldAskForReview());
}

}  // namespace
}  // namespace Ivra::Testing
