#include "Ivra.Core.UI/Services/MicrosoftStoreService.h"

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"MicrosoftStoreService"};

constexpr auto ShouldPromptKey = "shouldPromptUserKey";
constexpr auto LastAskedKey = "lastReviewDateTimeOffsetKey";
constexpr auto ReviewsKey = "numberOfReviewKey";
constexpr auto LaunchesKey = "numberOfLaunchesKey";

constexpr int MinLaunches = 20;
constexpr int DaysBetweenPrompts = 10;

}  // namespace

void MicrosoftStoreService::Initialize() {
  if (!_dialog) return;
  if (!lastAsked()) noteAsked();
  _values.SetValue(LaunchesKey, count(LaunchesKey) + 1);
}

bool MicrosoftStoreService::ShouldAskForReview() const {
  if (!_dialog) {
    logger.Info("Not a store build, do not ask for reviews.");
    return false;
  }
  if (_values.Value(ShouldPromptKey) == Json(false) || HasAlreadyRatedTheApp()) return false;
  const std::optional<QDateTime> asked = lastAsked();
  return asked && asked->addDays(DaysBetweenPrompts) < Clock::Current().Now() && count(LaunchesKey) >= MinLaunches;
}

bool MicrosoftStoreService::HasAlreadyRatedTheApp() const { return count(ReviewsKey) >= 1; }

Task<RateAndReviewStatus> MicrosoftStoreService::RequestRateAndReviewAppAsync() {
  logger.Info("Requesting review...");
  if (!_dialog) co_return RateAndReviewStatus::Error;
  const RateAndReviewStatus status = co_await _dialog();
  noteAsked();
  if (status == RateAndReviewStatus::Succeeded) _values.SetValue(ReviewsKey, count(ReviewsKey) + 1);
  co_return status;
}

void MicrosoftStoreService::OnUserCancelAppRating(bool doNotAskAgain) {
  if (doNotAskAgain) _values.SetValue(ShouldPromptKey, false);
  noteAsked();
}

int MicrosoftStoreService::count(const QString& key) const { return TryFromJson<int>(_values.Value(key)).value_or(0); }

std::optional<QDateTime> MicrosoftStoreService::lastAsked() const {
  return TryFromJson<QDateTime>(_values.Value(LastAskedKey));
}

void MicrosoftStoreService::noteAsked() { _values.SetValue(LastAskedKey, ToJson(Clock::Current().Now())); }

}  // namespace Ivra::Core::UI
