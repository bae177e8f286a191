#pragma once
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::Sdk {

/// A service would ask for a sign-in, and nobody has begun anything for which to ask them; or they have declined.
class SignInNeededException : public Exception {
 public:
  using Exception::Exception;
};

/// What a cloud's plug-in is too where people sign in by an account of theirs.
class ICloudSignIn {
 public:
  virtual ~ICloudSignIn() = default;

  /// Whether the cloud was last asked in vain for want of a sign-in. What its sources show may then be old.
  virtual bool NeedsSignIn() const = 0;
  Event<> NeedsSignInChanged;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::ICloudSignIn, Sdk::SignInNeededException;
}
