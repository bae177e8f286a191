#pragma once
#include <QString>

namespace Ivra::Framework {

/// One choice in a list: what it stands for, and what the user reads. Only the value tells two apart.
template <class T>
struct NamedValue {
  T Value;
  QString Name;

  bool operator==(const NamedValue& other) const { return Value == other.Value; }
};

}  // namespace Ivra::Framework
