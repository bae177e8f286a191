#pragma once
#include <QStringList>

#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::Core {

/// A CSV file whose author's spreadsheet has put commas between the cells, and no semicolons.
struct CommasException final : Exception {
  CommasException() : Exception("Commas separate the cells.") {}

  static bool IsMeantBy(const QStringList& lines) {
    const auto first = std::ranges::find_if(lines, [](const QString& line) { return !line.trimmed().isEmpty(); });
    return first != lines.end() && first->contains(u',') && !first->contains(u';');
  }
};

}  // namespace Ivra::Core
