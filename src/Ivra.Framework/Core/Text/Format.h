#pragma once
#include <QLocale>
#include <QString>
#include <QVariant>
#include <array>
#include <span>
#include <string_view>

#include "Ivra.Framework/Core/Text/Culture.h"

namespace Ivra::Framework {

/// One value in one format, as in the place "{0:format}".
///  - Numbers: a letter with optional digits (C0, D3, E2, F, G, N2, P0, X2), or a picture such as "#,##0.## kg" or
///  "0,.#K" (in thousands).
///  - Dates: a letter (d D t T f F g G M Y s u o), or a picture such as "dd MMM yyyy HH:mm".
/// Without a format, and for any other value, the text is the same in every locale.
QString FormatValue(const QVariant& value, QStringView format, const QLocale& locale = CurrentCulture());

/// Puts the arguments in the places "{0}", "{1:N2}", "{2,-8}" (padded to a width); "{{" and "}}" stand for braces.
/// A place without its argument stays as it is, and what an argument holds is never read as a place.
QString FormatList(QStringView pattern, std::span<const QVariant> arguments, const QLocale& locale = CurrentCulture());

template <class... Args>
std::array<QVariant, sizeof...(Args)> FormatArguments(const Args&... arguments) {
  [[maybe_unused]] const auto wrap = []<class T>(const T& argument) {
    if constexpr (std::is_convertible_v<T, std::string_view> && !std::is_same_v<T, QByteArray>)
      return QVariant(QString::fromUtf8(std::string_view(argument)));
    else if constexpr (std::is_convertible_v<T, QStringView>)
      return QVariant(QStringView(argument).toString());
    else
      return QVariant::fromValue(argument);
  };
  return {wrap(arguments)...};
}

/// Places with a format follow the user's locale.
template <class... Args>
QString Format(const QString& pattern, const Args&... arguments) {
  return FormatList(pattern, FormatArguments(arguments...));
}

/// For texts that are stored or sent.
template <class... Args>
QString FormatInvariant(const QString& pattern, const Args&... arguments) {
  return FormatList(pattern, FormatArguments(arguments...), QLocale::c());
}

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::Format, Framework::FormatInvariant;
}
