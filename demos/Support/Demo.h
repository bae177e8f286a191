#pragma once
#include <QCoreApplication>

#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::Testing {

/// The process of a stand-in that `tools/demo NAME` started. `arguments()` holds what followed the name.
class Demo final : public QCoreApplication {
 public:
  using QCoreApplication::QCoreApplication;

  /// Starts the program on a new profile, which has these settings ("kova", "start"…) and a copy of the samples as its
  /// universes, and is deleted afterwards. The
  /// event loop turns, and so the stand-in's servers answer, until the program ends. Gives its exit code.
  int Run(const JsonObject& settings, const QStringList& programArguments = {});
};

}  // namespace Ivra::Testing
