#pragma once
#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::Sdk {

class IProject;

/// For the view-model behind a kind's view in which people type, if it stores a text only once they are done with it.
class IPendingInput {
 public:
  virtual ~IPendingInput() = default;

  /// Stores what somebody is still typing. Called before the project is saved, exported or left; not by the copies that
  /// the program makes by itself while people work. A web page names the `key` of the project's data that it wants, and
  /// when a finger tapped it last: all other input, and what was typed since, goes on undisturbed.
  virtual void StorePendingInput(const QString& key = {}, Milliseconds tap = Milliseconds::max()) = 0;
  /// Asks all that is on the project's board to do so.
  static void StoreAll(const IProject& project, const QString& key = {}, Milliseconds tap = Milliseconds::max());
};

}  // namespace Ivra::Sdk
