#pragma once
#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Json/EnumNames.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Framework::UI {

/// A setting's value as the user reads and types it, in the language of the texts. `Parse` throws for a text that is
/// no such value. A type of one's own specialises this.
template <class T>
struct ValueText {
  static QString Of(const T& value) {
    if constexpr (std::is_enum_v<T>)
      return NameOf(value);
    else if constexpr (std::is_same_v<T, bool>)
      return value ? "True" : "False";
    else if constexpr (std::is_floating_point_v<T>)
      return culture().toString(value, 'f', QLocale::FloatingPointShortest);
    else if constexpr (std::is_integral_v<T>)
      return culture().toString(value);
    else
      return value;
  }

  static T Parse(const QString& text) {
    if constexpr (std::is_enum_v<T>) {
      if (const auto value = ParseEnum<T>(text)) return *value;
    } else if constexpr (std::is_same_v<T, bool>) {
      for (const bool value : {true, false})
        if (text.trimmed().compare(Of(value), Qt::CaseInsensitive) == 0) return value;
    } else if constexpr (std::is_floating_point_v<T>) {
      bool isNumber = false;
      if (const double value = culture().toDouble(WithPlainDigits(text), &isNumber); isNumber && qIsFinite(value))
        return static_cast<T>(value);
    } else if constexpr (std::is_integral_v<T>) {
      bool isNumber = false;
      if (const qint64 value = culture().toLongLong(WithPlainDigits(text), &isNumber);
          isNumber && std::in_range<T>(value))
        return static_cast<T>(value);
    } else {
      return text;
    }
    throw ArgumentException(Res::Format("Setting.InvalidValue", text));
  }

 private:
  /// The user's language, without group separators, so that "1,5" is never read as fifteen.
  static QLocale culture() {
    QLocale locale = Res::GetCurrentCulture();
    locale.setNumberOptions(QLocale::OmitGroupSeparator | QLocale::RejectGroupSeparator);
    return locale;
  }
};

/// An optional value as text. The blank text stands for no value.
template <class T>
struct ValueText<std::optional<T>> {
  static QString Of(const std::optional<T>& value) { return value ? ValueText<T>::Of(*value) : QString(); }
  static std::optional<T> Parse(const QString& text) {
    return text.trimmed().isEmpty() ? std::nullopt : std::optional(ValueText<T>::Parse(text));
  }
};

}  // namespace Ivra::Framework::UI
