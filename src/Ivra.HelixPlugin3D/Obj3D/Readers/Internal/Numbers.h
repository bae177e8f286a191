#pragma once
#include <charconv>
#include <cmath>
#include <limits>
#include <string_view>

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::HelixPlugin3D {

/// Fails with the text of that key, whose first place is the line.
template <class... Args>
[[noreturn]] void FailAt(int line, const char* key, const Args&... args) {
  throw Framework::InvalidDataException(Res::Format(key, line, args...));
}

inline QString WholeTextOf(std::string_view text) {
  return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
}
/// For messages, which damaged files may make very long.
inline QString TextOf(std::string_view text) { return WholeTextOf(text.substr(0, 80)); }

/// A finite number with a decimal point, as single precision holds it.
inline float ParseFloat(std::string_view word, int line) {
  std::string_view digits = word;
  if (digits.starts_with('+')) digits.remove_prefix(1);
  double value = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
  const bool isTiny = digits.find("e-") != digits.npos || digits.find("E-") != digits.npos;
  if (error == std::errc::result_out_of_range) value = isTiny ? 0 : std::numeric_limits<double>::infinity();
  const bool isWhole = error != std::errc::invalid_argument && end == digits.data() + digits.size();
  if (!isWhole || !(std::abs(value) <= std::numeric_limits<float>::max()))
    FailAt(line, "3D.File.InvalidNumber", TextOf(word));
  return static_cast<float>(value);
}

template <std::integral T>
std::optional<T> TryParseInteger(std::string_view word) {
  if (word.starts_with('+')) word.remove_prefix(1);
  T value = 0;
  const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
  if (error != std::errc() || end != word.data() + word.size()) return std::nullopt;
  return value;
}

}  // namespace Ivra::HelixPlugin3D
