#include "Ivra.UI/Pages/Start/RatingPrompt.h"

#include "Ivra.Core.UI/Services/MicrosoftStoreService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::UI {

Task<> RequestRateAndReviewAppAsync() {
  constexpr Logger logger{"StartPageViewModel"};
  const auto store = Resolve<MicrosoftStoreService>();
  if (Resolve<ISettings>()->Get(Settings::Start::DisableReviews) || !store->ShouldAskForReview() ||
      Resolve<IUIService>()->HasOpenPopups())
    co_return;

  const bool hasRated = store->HasAlreadyRatedTheApp();
  const DialogResult answer = co_await Resolve<IDialogService>()->AskAsync(
      {.Title = Res::Get("StartPage.RateAppTitle"),
       .Text = Res::Get(hasRated ? "StartPage.RateExistingAppContent" : "StartPage.RateAppContent"),
       .Primary = Res::Get("StartPage.RateAppOk"),
       .Secondary = Res::Get("StartPage.RateAppLater"),
       .Close = Res::Get("StartPage.RateAppCancel")});
  if (answer != DialogResult::Primary) co_return store->OnUserCancelAppRating(answer == DialogResult::None);

  switch (co_await store->RequestRateAndReviewAppAsync()) {
    case RateAndReviewStatus::Succeeded:
      co_return logger.UIAction(hasRated ? "Review.Updated" : "Review.Created");
    case RateAndReviewStatus::CanceledByUser:
      co_return logger.UIAction("Review.Cancelled");
    case RateAndReviewStatus::NetworkError:
      co_return logger.Error("User's review can't be sent because of a network error");
    case RateAndReviewStatus::Error:
      co_return logger.Error("User's review can't be sent");
  }
}

}  // namespace Ivra::UI
