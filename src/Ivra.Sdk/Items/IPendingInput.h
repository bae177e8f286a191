#pragma once

namespace Ivra::Sdk {

/// For the view-model behind a kind's view in which people type, if it stores a text only once they are done with it.
class IPendingInput {
 public:
  virtual ~IPendingInput() = default;

  /// Stores what somebody is still typing. Called before the project is saved, exported or left; not by the copies that
  /// the program makes by itself while people work.
  virtual void StorePendingInput() = 0;
};

}  // namespace Ivra::Sdk
