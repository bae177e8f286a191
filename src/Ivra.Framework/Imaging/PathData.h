#pragma once
#include <QPainterPath>
#include <optional>

namespace Ivra::Framework {

/// Reads the path mini-language: "F1 M0,0 L10,0 A5,5 0 0 1 0,0 Z". It fills by the even-odd rule unless it begins
/// with "F1". Nothing for a text with any mistake, or with a number too large to draw.
std::optional<QPainterPath> ReadPathData(QStringView text);

}  // namespace Ivra::Framework
