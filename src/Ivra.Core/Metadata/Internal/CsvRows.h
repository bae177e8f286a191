#pragma once
#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::Core {

/// Makes an object of each line after the header, with the cells as texts. The line's first cell names the object, and
/// is also its member "Id". Of two lines with the same first cell, the later takes the place of the earlier.
JsonObject ReadCsvRows(const QStringList& lines, const QString& separator);

}  // namespace Ivra::Core
