#pragma once
#include <QLocale>

namespace Ivra::Framework {

/// In which times and dates are written. A desktop's language that is written from the right gives way to English, as
/// in all texts around them; a universe's own never does.
QLocale DateCulture(const QLocale& culture);

}  // namespace Ivra::Framework
