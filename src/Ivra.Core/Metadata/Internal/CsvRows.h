#pragma once
#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::Core {

/// Makes an object of each row after the header, with the cells as texts. The row's first cell names the object, and is
/// also its member "Id". Of two rows with the same first cell, the later takes the place of the earlier.
JsonObject ReadCsvRows(const QStringList& lines, const QString& separator);

}  // namespace Ivra::Core
