#pragma once
#include <QByteArray>
#include <QtEndian>

#include "Ivra.Ink/Format/InkFormat.h"

namespace Ivra::Ink::Isf {

inline void Require(bool condition, const char* otherwise) {
  if (!condition) throw DamagedInkException(otherwise);
}

/// Reads through bytes that it does not own, and throws rather than pass their end.
class ByteReader {
 public:
  explicit ByteReader(QByteArrayView bytes) : _rest(bytes) {}

  QByteArrayView Rest() const { return _rest; }
  bool AtEnd() const { return _rest.empty(); }

  QByteArrayView Take(quint64 count) {
    Require(count <= static_cast<quint64>(_rest.size()), "it ends too early");
    return std::exchange(_rest, _rest.sliced(count)).first(count);
  }

  template <class T>
  T Plain() {
    return qFromLittleEndian<T>(Take(sizeof(T)).data());
  }
  quint8 Byte() { return Plain<quint8>(); }

  /// In groups of seven bits, the lowest first.
  quint64 Unsigned() {
    quint64 value = 0;
    for (int shift = 0;; shift += 7) {
      Require(shift < 64, "a number has no end");
      const quint64 byte = Byte();
      value |= (byte & 0x7F) << shift;
      if (byte < 0x80) return value;
    }
  }

  /// The sign is the lowest bit.
  qint64 Signed() {
    const quint64 value = Unsigned();
    return static_cast<qint64>(value >> 1) * (value & 1 ? -1 : 1);
  }

  /// A size, and so many bytes.
  ByteReader Block() { return ByteReader(Take(Unsigned())); }

 private:
  QByteArrayView _rest;
};

inline void WriteUnsigned(QByteArray& out, quint64 value) {
  for (; value >= 0x80; value >>= 7) out += static_cast<char>(value | 0x80);
  out += static_cast<char>(value);
}

inline void WriteBlock(QByteArray& out, const QByteArray& block) {
  WriteUnsigned(out, block.size());
  out += block;
}

}  // namespace Ivra::Ink::Isf
