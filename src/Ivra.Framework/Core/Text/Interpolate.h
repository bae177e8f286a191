#pragma once
#include <QString>
#include <functional>
#include <optional>

namespace Ivra::Framework {

/// Replaces each "{name}" by what `resolve` gives for the name; one that it does not know stays.
/// Inner placeholders go first, so "{a{b}}" asks for "b" and then for "a" with that answer behind it.
/// "{{name}}" stands for the text "{name}". A text whose braces do not pair up stays as it is.
QString Interpolate(const QString& text, const std::function<std::optional<QString>(const QString&)>& resolve);

}  // namespace Ivra::Framework
