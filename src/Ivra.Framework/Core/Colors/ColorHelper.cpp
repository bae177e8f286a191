/*
 * Reads colours from text and writes them in hexadecimal. `Parse` tries the comma form first, then
 * the hexadecimal one. Text that fits neither gives an empty optional, not an exception.
 */
#include "Ivra.Framework/Core/Colors/ColorHelper.h"

#include <QRegularExpression>

namespace Ivra::Framework::ColorHelper {

std::optional<QColor> ParseHexa(QStringView text) {
  // Takes eight digits where it can, else six: of seven the last is ignored, and fewer than six do
  // not match.
  static const QRegularExpression pairs("^#*((?:[0-9A-Fa-f]{2}){3,4})");
  const QString digits = pairs.match(text.toString()).captured(1);
  if (digits.isEmpty()) return std::nullopt;
  const QRgb value = digits.toUInt(nullptr, 16);
  // Six digits leave the alpha byte at 0, which `fromRgba` would take for transparent.
  return digits.size() == 8 ? QColor::fromRgba(value) : QColor::fromRgb(value);
}

std::optional<QColor> ParseFriendlyString(QStringView text) {
  QList<int> channels;
  for (const QStringView part : text.split(u',')) {
    bool isNumber = false;
    const int channel = part.toInt(&isNumber);
    if (!isNumber || channel < 0 || channel > 255) return std::nullopt;
    channels.append(channel);
  }
  if (channels.size() != 3) return std::nullopt;
  return QColor(channels[0], channels[1], channels[2]);
}

std::optional<QColor> Parse(QStringView text) {
  const std::optional<QColor> friendly = ParseFriendlyString(text);
  return friendly ? friendly : ParseHexa(text);
}

QString ToHexa(const QColor& color, bool withAlpha) {
  return color.name(withAlpha ? QColor::HexArgb : QColor::HexRgb).toUpper();
}

}  // namespace Ivra::Framework::ColorHelper
