#pragma once
#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::Sdk {

/// A service of the OneDrive plug-in. Without it, the first run has no step for the cloud.
class IOneDriveTutorialService {
 public:
  virtual ~IOneDriveTutorialService() = default;

  /// Signs the user in, and adds their drive as a source. Tells the user itself of what fails.
  virtual Task<> TutorialUIAsync() = 0;
};

}  // namespace Ivra::Sdk
