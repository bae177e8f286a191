#pragma once
#include <QDateTime>
#include <optional>

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::CatalogPlugin {

/// A date as content writes it: "2021-03-15", or as the culture has it "15/3/21", "3/15/2021", "15 mars 2021" or
/// "March 2021"; perhaps with a time.
/// Nobody means a time zone by it: what is written comes back as UTC.
std::optional<QDateTime> ReadDate(const QString& text, const QLocale& culture = Res::GetCurrentCulture());

}  // namespace Ivra::CatalogPlugin
