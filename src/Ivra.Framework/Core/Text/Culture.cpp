#include "Ivra.Framework/Core/Text/Culture.h"

#include <QCollator>
#include <atomic>
#include <cmath>

namespace Ivra::Framework {
namespace {

std::atomic moneyCountry = QLocale::AnyTerritory;

const QCollator& collatorFor(Qt::CaseSensitivity letterCase, bool readsNumbers) {
  thread_local QCollator collators[2][2];  // Dear to make, and not to be shared between threads.
  QCollator& collator = collators[letterCase == Qt::CaseSensitive][readsNumbers];
  if (const QLocale culture = CurrentCulture(); collator.locale() != culture) collator.setLocale(culture);
  collator.setCaseSensitivity(letterCase);
  collator.setNumericMode(readsNumbers);
  return collator;
}

/// With an invisible mark between the digits of "0.375": a collator would take them for more than those of "0.75".
QString withLooseFractions(QStringView text) {
  constexpr QChar joiner(0x2060);
  QString loose;
  bool isFraction = false;
  for (qsizetype i = 0; i < text.size(); ++i) {
    const bool isDigit = text[i].isDigit(), followsDigit = i > 0 && text[i - 1].isDigit();
    if (isFraction && isDigit && followsDigit) loose += joiner;
    if (!isDigit) isFraction = followsDigit && (text[i] == u'.' || text[i] == u',');
    loose += text[i];
  }
  return loose;
}

}  // namespace

QLocale CurrentCulture() {
  const QLocale locale;
  return locale.language() == QLocale::C ? QLocale(QLocale::English, QLocale::UnitedStates) : locale;
}

QString CurrencySymbol(const QLocale& culture, QLocale::CurrencySymbolFormat format) {
  QLocale::Territory country = moneyCountry;
  if (country == QLocale::AnyTerritory) country = culture.territory();
  // They pay in euros since 2023 and 2026, which Qt 6.4 and 6.8 don't know.
  if (country == QLocale::Croatia || country == QLocale::Bulgaria) country = QLocale::Austria;
  if (country == culture.territory()) return culture.currencySymbol(format);
  const QLocale there(QLocale::AnyLanguage, country);
  const QString symbol = there.currencySymbol(format);
  return symbol.isRightToLeft() ? there.currencySymbol(QLocale::CurrencyIsoCode) : symbol;  // "SAR1,200" in English
}

void ChooseMoneyOf(QLocale::Territory country) { moneyCountry = country; }

int CompareForUser(QStringView a, QStringView b, Qt::CaseSensitivity letterCase) {
  const int order = collatorFor(letterCase, true).compare(withLooseFractions(a), withLooseFractions(b));
  return order == 0 ? CompareInDictionary(a, b, letterCase) : order;  // "Hall 9" and "Hall 09" are two.
}

int CompareInDictionary(QStringView a, QStringView b, Qt::CaseSensitivity letterCase) {
  return collatorFor(letterCase, false).compare(a, b);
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
