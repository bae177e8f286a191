#pragma once
#include <QDateTime>
#include <QLocale>

namespace Ivra::Framework::Internal {

/// `format` is not empty. In a picture, letters that stand for nothing stay as they are.
QString FormatDate(const QDateTime& date, QStringView format, const QLocale& locale);

}  // namespace Ivra::Framework::Internal
