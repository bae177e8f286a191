#pragma once
#include <QString>
#include <QVarLengthArray>
#include <algorithm>
#include <string_view>

namespace Ivra::Framework {

/// A name or a dotted key as an argument: takes any text, and allocates nothing for a literal.
/// Like a view, it must not outlive the call.
class JsonKey {
 public:
  template <std::convertible_to<QStringView> Text>
  JsonKey(const Text& text) : _text(text) {}

  JsonKey(const char* utf8) {
    const std::string_view bytes(utf8);
    if (std::ranges::all_of(bytes, [](char byte) { return static_cast<unsigned char>(byte) < 0x80; })) {
      _widened.resize(std::ssize(bytes));
      std::ranges::copy(bytes, _widened.begin());
    } else {
      const std::u16string wide = QString::fromUtf8(utf8).toStdU16String();
      _widened.append(wide.data(), std::ssize(wide));
    }
    _text = QStringView(_widened.constData(), _widened.size());
  }

  JsonKey(const JsonKey&) = delete;

  QStringView Text() const { return _text; }

 private:
  QStringView _text;
  QVarLengthArray<char16_t, 64> _widened;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::JsonKey;
}
