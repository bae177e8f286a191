#pragma once
#include <QMetaEnum>
#include <QString>
#include <array>
#include <optional>

// The stored names of an enumeration stand in one table, in its header and its namespace:
//
//   constexpr auto NamesOf(DieShape) { return EnumNames<DieShape>({{DieShape::Cube, "Cube"}, …}); }
//
// An enumeration declared with Q_ENUM needs none.
namespace Ivra::Framework {

template <class E>
struct EnumName {
  E Value;
  const char* Name;
};

template <class E, size_t Count>
constexpr std::array<EnumName<E>, Count> EnumNames(const EnumName<E> (&names)[Count]) {
  return std::to_array(names);
}

/// Calls `visit(value, name)` for each named value.
template <class E>
void ForEachEnumName([[maybe_unused]] const auto& visit) {
  if constexpr (requires { NamesOf(E{}); }) {
    for (const auto& [value, name] : NamesOf(E{})) visit(value, QLatin1String(name));
  } else if constexpr (requires { qt_getEnumMetaObject(E{}); }) {
    const QMetaEnum names = QMetaEnum::fromType<E>();
    for (int i = 0; i < names.keyCount(); ++i) visit(static_cast<E>(names.value(i)), QLatin1String(names.key(i)));
  }
}

/// Empty for a value without a name.
template <class E>
  requires std::is_enum_v<E>
QString NameOf(E value) {
  QString found;
  ForEachEnumName<E>([&](E candidate, QLatin1String name) {
    if (candidate == value && found.isEmpty()) found = name;
  });
  return found;
}

/// The value of that name, in any letter case.
template <class E>
std::optional<E> ParseEnum(QStringView text) {
  std::optional<E> found;
  ForEachEnumName<E>([&](E value, QLatin1String name) {
    if (!found && text.trimmed().compare(name, Qt::CaseInsensitive) == 0) found = value;
  });
  return found;
}

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::EnumNames, Framework::NameOf, Framework::ParseEnum;
}
