#pragma once

#include "Ivra.Core.UI/Storage/Package/ProjectMetaData.h"

namespace Ivra::Core::UI {

/// "meta.json" of a session: what a start has to know of the work that was left there. A plain value.
struct SessionRecord {
  ProjectMetaData Project;
  /// The project has not been open long enough to be sure that it is not what kills the program.
  bool Unsafe = false;
  /// How often in a row it has been recovered, and the program has ended before it was safe again.
  int EarlyEnds = 0;
  /// Somebody had changed its package when it was recovered, and its user does not know yet.
  bool IsOutdated = false;
  /// A kiosk's visitors have worked on it.
  bool IsKiosk = false;

  /// As if it were written now, by the current user.
  static SessionRecord Of(const UI::Project& project);

  /// Throws a `JsonException`.
  static SessionRecord Parse(QByteArrayView text);
  QByteArray Print() const;

  static void Fields(auto& field, auto& self) {
    field("Unsafe", self.Unsafe);
    field("EarlyEnds", self.EarlyEnds);
    field("IsOutdated", self.IsOutdated);
    field("IsKiosk", self.IsKiosk);
  }
};

}  // namespace Ivra::Core::UI
