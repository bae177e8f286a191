#pragma once
#include <array>
#include <charconv>
#include <cmath>
#include <limits>
#include <optional>
#include <string_view>

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::HelixPlugin3D {

/// Fails with the text of that key, whose first place is the line.
template <class... Args>
[[noreturn]] void FailAt(int line, const char* key, const Args&... args) {
  throw Framework::InvalidDataException(Res::Format(key, line, args...));
}

/// Programs on Windows write the names of materials and pictures in its own characters.
inline QString WholeTextOf(std::string_view text) {
  const QByteArrayView bytes(text.data(), static_cast<qsizetype>(text.size()));
  return bytes.isValidUtf8() ? QString::fromUtf8(bytes) : QString::fromLatin1(bytes);
}
/// For messages, which damaged files may make very long.
inline QString TextOf(std::string_view text) { return WholeTextOf(text).left(80); }

/// Takes a number off the text if it looks like most do, "-12.345678", and white space or the end follows. It is as
/// exact as `std::from_chars`, in a third of the time.
inline std::optional<double> TryTakePlainNumber(std::string_view& text) {
  constexpr int mostDigits = 15;  // So many fit into a double.
  static constexpr std::array<double, mostDigits + 1> powers{1,   1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                                             1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
  const char *at = text.data(), *const end = at + text.size(), *point = nullptr;
  const bool isNegative = at != end && *at == '-';
  at += isNegative;
  const char* const first = at;
  quint64 digits = 0;  // May wrap around: then there are too many.
  for (; at != end; ++at) {
    const quint32 digit = static_cast<quint32>(*at) - '0';
    if (digit < 10)
      digits = 10 * digits + digit;
    else if (*at == '.' && !point)
      point = at;
    else
      break;
  }
  const qint64 length = at - first;
  const bool isWhole = at == end || static_cast<unsigned char>(*at) <= ' ';
  if (!isWhole || length == 0 || length > mostDigits || (point && length == 1)) return std::nullopt;
  text.remove_prefix(at - text.data());
  const double value = static_cast<double>(digits) / powers[point ? at - point - 1 : 0];
  return isNegative ? -value : value;
}

/// A finite number with a decimal point, no larger than single precision holds.
inline double ParseNumber(std::string_view word, int line) {
  std::string_view digits = word;
  if (digits.starts_with('+')) digits.remove_prefix(1);
  double value = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
  const bool isTiny = digits.find("e-") != digits.npos || digits.find("E-") != digits.npos;
  if (error == std::errc::result_out_of_range) value = isTiny ? 0 : std::numeric_limits<double>::infinity();
  const bool isWhole = error != std::errc::invalid_argument && end == digits.data() + digits.size();
  if (!isWhole || !(std::abs(value) <= std::numeric_limits<float>::max()))
    FailAt(line, "3D.File.InvalidNumber", TextOf(word));
  return value;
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
