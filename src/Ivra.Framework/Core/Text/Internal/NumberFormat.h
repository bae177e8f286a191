#pragma once
#include <QLocale>
#include <QVariant>

namespace Ivra::Framework::Internal {

/// `format` is not empty. Halves round away from zero.
QString FormatNumber(const QVariant& number, QStringView format, QLocale locale);

}  // namespace Ivra::Framework::Internal
