#pragma once
#include <QString>
#include <optional>

#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::BasePlugin {

/// "00:05:00", "30:00:00".
QString DurationText(Milliseconds duration);

/// What a name or a setting says, in English or French: "Break 5min", "1h30m", "2 - 90". A unit has to follow its
/// number at once; "1h30" are ninety minutes. Other numbers without a unit are seconds, but don't count when one with a
/// unit comes after them. Of several numbers for one unit, the last counts. Nothing for a text without a number.
std::optional<Milliseconds> ParseDuration(const QString& text);

/// A text that has exactly that format, such as "mm:ss". One letter stands for one or two digits, more letters for as
/// many digits.
std::optional<Milliseconds> ParseDuration(const QString& text, QString format);

}  // namespace Ivra::BasePlugin
