#pragma once
#include <QColor>
#include <optional>

/// Colours as content and settings write them.
namespace Ivra::Framework::ColorHelper {

/// "#RRGGBB" or "#AARRGGBB". The "#" is optional, and whatever follows the digits is ignored.
std::optional<QColor> ParseHexa(QStringView text);

/// Red, green and blue as decimal bytes: "255, 128, 0".
std::optional<QColor> ParseFriendlyString(QStringView text);

/// Either of the two forms.
std::optional<QColor> Parse(QStringView text);

/// "#AARRGGBB" or "#RRGGBB", in capitals.
QString ToHexa(const QColor& color, bool withAlpha);

}  // namespace Ivra::Framework::ColorHelper

namespace Ivra {
namespace ColorHelper = Framework::ColorHelper;
}
