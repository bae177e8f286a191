#pragma once
#include <QLocale>
#include <optional>

namespace Ivra::Sdk {

/// A length: a number of units, or a share of something. 50 % has the value 0.5.
struct DoubleOrPercent {
  double Value = 0;
  bool IsPercent = false;

  bool operator==(const DoubleOrPercent&) const = default;

  /// "120" or "50%". Blanks count as a mistake. Content is written in the C locale, whatever the user speaks.
  static std::optional<DoubleOrPercent> Parse(const QString& text, const QLocale& locale = QLocale::c());
  QString ToString(const QLocale& locale = QLocale::c()) const;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::DoubleOrPercent;
}
