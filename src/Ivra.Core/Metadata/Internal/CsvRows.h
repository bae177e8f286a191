#pragma once
#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::Core {

/// An object of texts for each line after the header, named by its first cell, which is also its member "Id".
/// Data files know no quoting. Of two rows with one identifier the later takes the place of the earlier.
JsonObject ReadCsvRows(const QStringList& lines, const QString& separator);

}  // namespace Ivra::Core
