#include "Ivra.Framework/Core/Text/Culture.h"

#include <QCollator>
#include <cmath>

namespace Ivra::Framework {

QLocale CurrentCulture() {
  const QLocale locale;
  return locale.language() == QLocale::C ? QLocale(QLocale::English, QLocale::UnitedStates) : locale;
}

int CompareForUser(QStringView a, QStringView b, Qt::CaseSensitivity letterCase) {
  thread_local QCollator collators[2];  // Dear to make, and not to be shared between threads.
  QCollator& collator = collators[letterCase == Qt::CaseSensitive];
  if (const QLocale culture = CurrentCulture(); collator.locale() != culture) collator.setLocale(culture);
  collator.setCaseSensitivity(letterCase);
  return collator.compare(a, b);
}

QString GetBytesReadable(qint64 count) {
  QLocale culture = CurrentCulture();
  culture.setNumberOptions(QLocale::OmitGroupSeparator);
  QString unit = culture.language() == QLocale::French ? "o" : "B";

  const QString prefixes = "KMGTPE";
  auto size = static_cast<double>(count);
  int steps = 0;
  for (; std::abs(size) >= 1024; ++steps) size /= 1024;
  if (steps > 0) unit.prepend(prefixes[steps - 1]);

  const double rounded = steps >= 3 ? std::round(size * 100) / 100 : std::round(size);
  return culture.toString(rounded, 'f', QLocale::FloatingPointShortest) + ' ' + unit;
}

int YesOrNoComparer::operator()(const QString& a, const QString& b) const {
  if (a.isEmpty() || b.isEmpty()) return 0;
  const auto saysYes = [](const QString& text) { return QLatin1String("OYSoys").contains(text[0]); };
  if (saysYes(a) || saysYes(b)) return saysYes(b) - saysYes(a);
  return CompareForUser(a, b);
}

}  // namespace Ivra::Framework
