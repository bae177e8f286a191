#pragma once
#include <QIODevice>
#include <optional>
#include <stop_token>
#include <string>
#include <string_view>

namespace Ivra::HelixPlugin3D {

/// The lines of a text, without decoding or copying them. Lines end at CR LF, LF or CR. Only a text that begins with
/// the byte-order mark of UTF-16 or UTF-32 is read whole, to be decoded first.
class Lines {
 public:
  explicit Lines(QIODevice& device, std::stop_token token = {});

  /// The next line, without the white space around it: valid until the next call. Nothing at the end.
  std::optional<std::string_view> Next();
  /// That of the last line, from 1.
  int Number() const { return _number; }

 private:
  std::optional<std::string_view> nextRaw();
  bool readMore();

  QIODevice& _device;
  std::stop_token _token;
  std::string _buffer;
  size_t _start = 0;     // Of what is unread in the buffer.
  size_t _lineFeed = 0;  // The first from there, or the buffer's end.
  bool _afterReturn = false;
  int _number = 0;
};

/// The pieces of a line between white space.
class Words {
 public:
  explicit Words(std::string_view line) : _rest(line) { skipSpace(); }

  bool IsAtEnd() const { return _rest.empty(); }
  /// All that is left.
  std::string_view Rest() const { return _rest; }
  /// Empty at the end.
  std::string_view Next() {
    size_t length = 0;
    while (length < _rest.size() && !IsSpace(_rest[length])) ++length;
    const std::string_view word = _rest.substr(0, length);
    _rest.remove_prefix(length);
    skipSpace();
    return word;
  }

  /// Control characters separate too.
  static bool IsSpace(char c) { return static_cast<unsigned char>(c) <= ' '; }

 private:
  void skipSpace() {
    while (!_rest.empty() && IsSpace(_rest.front())) _rest.remove_prefix(1);
  }

  std::string_view _rest;
};

}  // namespace Ivra::HelixPlugin3D
