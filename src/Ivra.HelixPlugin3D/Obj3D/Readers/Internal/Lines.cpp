#include "Ivra.HelixPlugin3D/Obj3D/Readers/Internal/Lines.h"

#include <cstring>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Storage/TextCoding.h"

namespace Ivra::HelixPlugin3D {
namespace {

constexpr size_t chunk = 1 << 18;

/// That of UTF-32, little endian, begins with that of UTF-16.
bool isWide(const QByteArray& start) {
  return start.startsWith("\xFF\xFE") || start.startsWith("\xFE\xFF") || start == QByteArray("\0\0\xFE\xFF", 4);
}

}  // namespace

Lines::Lines(QIODevice& device, std::stop_token token) : _device(device), _token(std::move(token)) {
  QByteArray start = device.read(4);
  if (isWide(start)) start = Framework::DecodeText(start + device.readAll()).toUtf8();
  _buffer = start.toStdString();
  if (_buffer.starts_with("\xEF\xBB\xBF")) _start = 3;
  _lineFeed = _start;
}

bool Lines::readMore() {
  if (_token.stop_requested()) throw OperationCanceledException();
  _buffer.erase(0, _start);
  _start = 0;
  const size_t kept = _buffer.size();
  _buffer.resize(kept + std::max(chunk, kept));  // Doubling, for a line without an end.
  const qint64 count = _device.read(_buffer.data() + kept, static_cast<qint64>(_buffer.size() - kept));
  _buffer.resize(kept + std::max<qint64>(0, count));
  _lineFeed = kept;
  return count > 0;
}

std::optional<std::string_view> Lines::nextRaw() {
  const auto find = [this](char c, size_t from, size_t to) {
    const void* found = to > from ? std::memchr(_buffer.data() + from, c, to - from) : nullptr;
    return found ? static_cast<const char*>(found) - _buffer.data() : to;
  };
  for (size_t searched = _start;;) {
    if (_lineFeed <= searched) _lineFeed = find('\n', searched, _buffer.size());
    const size_t end = find('\r', searched, _lineFeed);
    if (end < _buffer.size()) {
      const std::string_view line(_buffer.data() + _start, end - _start);
      const bool isRest = std::exchange(_afterReturn, _buffer[end] == '\r') && line.empty() && _buffer[end] == '\n';
      _start = end + 1;
      if (!isRest) return line;
      searched = _start;  // The second half of a CR LF.
      continue;
    }
    searched = end - _start;
    if (!readMore()) break;
  }
  if (_start == _buffer.size()) return std::nullopt;
  return std::string_view(_buffer).substr(std::exchange(_start, _buffer.size()));
}

std::optional<std::string_view> Lines::Next() {
  std::optional<std::string_view> line = nextRaw();
  if (!line) return std::nullopt;
  ++_number;
  while (!line->empty() && Words::IsSpace(line->front())) line->remove_prefix(1);
  while (!line->empty() && Words::IsSpace(line->back())) line->remove_suffix(1);
  return line;
}

}  // namespace Ivra::HelixPlugin3D
