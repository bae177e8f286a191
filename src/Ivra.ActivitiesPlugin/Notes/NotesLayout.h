#pragma once
#include "Ivra.Sdk/Board/BoardTransform.h"

namespace Ivra::ActivitiesPlugin {

/// How one person's notes lie on their sheet: in lines from the top left corner, smaller the more there are.
class NotesLayout {
 public:
  /// `all` counts the notes of everybody.
  NotesLayout(size_t count, qsizetype all);

  Sdk::BoardTransform PlaceOf(size_t index) const;

 private:
  size_t _columns;
  double _scale;
};

}  // namespace Ivra::ActivitiesPlugin
