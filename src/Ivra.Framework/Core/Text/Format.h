#pragma once
#include <QString>
#include <QVariant>
#include <array>
#include <span>
#include <string_view>

namespace Ivra::Framework {

/// Puts the arguments in the places "{0}", "{1}"…; "{{" and "}}" stand for braces. A place without its argument
/// stays as it is, and what an argument holds is never read as a place.
QString FormatList(QStringView pattern, std::span<const QVariant> arguments);

template <class... Args>
QString Format(const QString& pattern, const Args&... arguments) {
  [[maybe_unused]] const auto wrap = []<class T>(const T& argument) {
    if constexpr (std::is_convertible_v<T, std::string_view> && !std::is_same_v<T, QByteArray>)
      return QVariant(QString::fromUtf8(std::string_view(argument)));
    else if constexpr (std::is_convertible_v<T, QStringView>)
      return QVariant(QStringView(argument).toString());
    else
      return QVariant::fromValue(argument);
  };
  return FormatList(pattern, std::array<QVariant, sizeof...(Args)>{wrap(arguments)...});
}

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::Format;
}
