#pragma once
#include <QString>

namespace Ivra::Sdk {

/// For the view-model behind a kind's view in which people type, if it stores a text only once they are done with it.
class IPendingInput {
 public:
  virtual ~IPendingInput() = default;

  /// Stores what somebody is still typing. Called before the project is saved, exported or left; not by the copies that
  /// the program makes by itself while people work. A web page that somebody has just touched names the `key` of the
  /// project's data that it wants: all other input then goes on undisturbed.
  virtual void StorePendingInput(const QString& key = {}) = 0;
};

}  // namespace Ivra::Sdk
