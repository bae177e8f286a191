#pragma once

namespace Ivra::Sdk {

/// For the view-model behind the view of something that runs, such as a countdown or a film. It goes on where it was
/// when its project has been closed only to be opened anew, as by a refresh.
class IOngoing {
 public:
  virtual ~IOngoing() = default;

  /// Writes into its instance's data where it is. The next view-model takes that out again as it begins.
  virtual void StoreRun() = 0;
};

}  // namespace Ivra::Sdk
