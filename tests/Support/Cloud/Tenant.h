#pragma once
#include "Support/Authority.h"
#include "Support/Cloud/GraphServer.h"
#include "Support/FakeNetwork.h"

namespace Ivra::Testing {

/// An organization: whoever signs in at its authority reaches its drives and sites. A program that is started after
/// `WriteSettings` and `Install` finds both.
struct Tenant {
  Tenant();

  /// Into the profile of this process, with others beside them.
  void WriteSettings(JsonObject others = {}) const;
  JsonObject Settings() const;
  /// The user's keyring and network, which outlive the program.
  void Install() const;

  Authority Login;
  GraphServer Cloud;
  std::shared_ptr<FakeNetwork> Network = std::make_shared<FakeNetwork>();
  std::shared_ptr<MemorySecretStore> Keyring = std::make_shared<MemorySecretStore>();
};

}  // namespace Ivra::Testing
