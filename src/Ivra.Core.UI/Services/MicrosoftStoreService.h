#pragma once
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Storage/ApplicationDataContainer.h"

namespace Ivra::Core::UI {

enum class RateAndReviewStatus { Succeeded, CanceledByUser, NetworkError, Error };

/// Decides when the user may be asked to rate the application in the store that it came from.
class MicrosoftStoreService {
 public:
  using RatingDialog = std::function<Task<RateAndReviewStatus>()>;

  /// A build that comes from no store has no dialog: it neither counts nor asks.
  explicit MicrosoftStoreService(RatingDialog dialog = {}) : _dialog(std::move(dialog)) {}

  /// Counts a launch.
  void Initialize();
  bool ShouldAskForReview() const;
  bool HasAlreadyRatedTheApp() const;
  Task<RateAndReviewStatus> RequestRateAndReviewAppAsync();
  void OnUserCancelAppRating(bool doNotAskAgain);

 private:
  int count(const QString& key) const;
  std::optional<QDateTime> lastAsked() const;
  void noteAsked();

  RatingDialog _dialog;
  ApplicationDataContainer _values{"RoamingSettings"};
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::MicrosoftStoreService, Core::UI::RateAndReviewStatus;
}
