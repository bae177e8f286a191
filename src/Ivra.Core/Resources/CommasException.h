#pragma once
#include <QStringList>

#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::Core {

/// A CSV file whose author's spreadsheet has put commas between the cells, and no semicolons.
struct CommasException final : Exception {
  CommasException() : Exception("Commas separate the cells.") {}

  static bool IsMeantBy(const QStringList& lines) {
    return !lines.isEmpty() && lines[0].contains(u',') && !lines[0].contains(u';');
  }
};

}  // namespace Ivra::Core
