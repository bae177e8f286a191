#include "Ivra.Framework/Core/Text/DateCulture.h"

#include "Ivra.Framework/Core/Text/Culture.h"

namespace Ivra::Framework {

QLocale DateCulture(const QLocale& culture) {
  const bool isForeign = culture.textDirection() == Qt::RightToLeft && culture == CurrentCulture();
  return isForeign ? QLocale(QLocale::English, culture.territory()) : culture;
}

}  // namespace Ivra::Framework
