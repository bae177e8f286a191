#include "Ivra.BasePlugin/Simulators/Amounts.h"

namespace Ivra::BasePlugin {

QString ShortAmountText(double amount) {
  const double size = std::abs(amount);
  const QStringView format = size > 999'999'999 ? u"0,,,.###B" : size > 999'999 ? u"0,,.###M" : u"0,.#K";
  if (size <= 9'999) return AmountText(amount);

  // The symbol stands where the culture puts it beside a positive amount.
  const QLocale culture = Res::GetCurrentCulture();
  return culture.toCurrencyString(1.0, Framework::CurrencySymbol(culture), 0)
      .replace(culture.toString(1), Framework::FormatValue(amount, format, culture));
}

}  // namespace Ivra::BasePlugin
