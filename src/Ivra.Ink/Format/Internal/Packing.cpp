/*
 * Unpacks and packs integers stored in fewer bits than they have. `ReadArray` picks fixed-width
 * fields or prefix codes by a leading byte and, where that byte says so, sums second differences
 * up to values. `WriteArray` goes the other way, with the prefix table that comes out shortest.
 * `BitReader` and `BitWriter` begin and end on whole bytes, so whatever follows in the stream
 * starts on a fresh one.
 */
#include "Ivra.Ink/Format/Internal/Packing.h"

#include <algorithm>
#include <array>

namespace Ivra::Ink::Isf {
namespace {

/// Bit fields fill each byte from its top down. At most 32 bits go at a time.
class BitReader {
 public:
  explicit BitReader(ByteReader& bytes) : _bytes(bytes) {}

  // Bits already handed out may linger above `_held`; the mask hides them. From the byte 10110100,
  // `Read(3)` gives 101 and then `Read(2)` gives 10.
  quint64 Read(int count) {
    for (; _held < count; _held += 8) _bits = _bits << 8 | _bytes.Byte();
    _held -= count;
    return _bits >> _held & ((quint64(1) << count) - 1);
  }
  // Shifting the field's top bit up to bit 63 and back copies the sign: 1110 in 4 bits is -2.
  qint64 ReadSigned(int count) { return static_cast<qint64>(Read(count) << (64 - count)) >> (64 - count); }

 private:
  ByteReader& _bytes;
  quint64 _bits = 0;
  int _held = 0;
};

class BitWriter {
 public:
  explicit BitWriter(QByteArray& bytes) : _bytes(bytes) {}
  // Fills the last byte with zeros: after 3 bits, 5 more. Until then the output may lack its last
  // bits.
  ~BitWriter() { Write(0, (8 - _held) % 8); }

  void Write(quint64 value, int count) {
    _bits = _bits << count | (value & ((quint64(1) << count) - 1));
    for (_held += count; _held >= 8; _held -= 8) _bytes += static_cast<char>(_bits >> (_held - 8));
  }

 private:
  QByteArray& _bytes;
  quint64 _bits = 0;
  int _held = 0;
};

/// So many 1-bits and a 0-bit name a class. Its bits follow: the magnitude above the class's base, then the sign.
struct PrefixCode {
  std::array<int, 10> Bits{};
  std::array<qint64, 10> Base{0, 1};
  int Classes = 1;  // Class 0 is the value 0.

  constexpr PrefixCode(std::initializer_list<int> bits) {
    for (const int each : bits) Bits[Classes++] = each;
    // A class holds 2^(bits - 1) magnitudes, as one bit is the sign. Bits of 1, 2 and 4 lead to
    // the bases 1, 2, 4 and 12.
    for (int k = 2; k < Classes; ++k) Base[k] = Base[k - 1] + (qint64(1) << (Bits[k - 1] - 1));
  }

  int ClassOf(qint64 value) const {
    int k = 0;
    while (k + 1 < Classes && Base[k + 1] <= std::abs(value)) ++k;
    return k;
  }

  qint64 Read(BitReader& in, bool mayBeHuge = true) const {
    int k = 0;
    while (k <= Classes && in.Read(1)) ++k;
    // `mayBeHuge` keeps the two inner codes from nesting further.
    if (k == Classes && mayBeHuge) {  // Two codes, of which the second has all the 32 bits that count.
      const bool isNegative = Read(in, false) & 1;
      return Read(in, false) * (isNegative ? -1 : 1);
    }
    Require(k < Classes, "a point has an unknown code");
    const auto bits = static_cast<qint64>(in.Read(Bits[k]));
    return (Base[k] + (bits >> 1)) * (bits & 1 ? -1 : 1);
  }

  void Write(BitWriter& out, qint64 value) const {
    const int k = ClassOf(value);
    // This makes k ones and a zero. With the first table, 5 is of class 3, whose base is 4: 1110,
    // then 0010 for 1 above the base and a plus.
    out.Write(~quint64(1), k + 1);
    out.Write((std::abs(value) - Base[k]) << 1 | (value < 0), Bits[k]);
  }
};

constexpr quint8 FirstPrefixCode = 0x80;
// The packing byte is 0x80 plus the index, so the order must stay.
constexpr PrefixCode prefixCodes[] = {
    {1, 2, 4, 6, 8, 12, 16, 24, 32}, {1, 1, 2, 4, 8, 12, 16, 24, 32}, {1, 1, 1, 2, 4, 8, 14, 22, 32},
    {2, 2, 3, 5, 8, 12, 16, 24, 32}, {3, 4, 5, 8, 12, 16, 24, 32},    {4, 6, 8, 12, 16, 24, 32},
    {6, 8, 12, 16, 24, 32},          {7, 8, 12, 16, 24, 32},
};

/// Turns second differences into values. They wrap at 32 bits.
void integrate(std::vector<qint32>& values) {
  // Unsigned, as overflow of signed numbers is undefined. 10, 2, 0 becomes 10, 22, 34.
  quint32 value = 0, step = 0;
  for (qint32& each : values) each = static_cast<qint32>(value += step += static_cast<quint32>(each));
}

std::vector<qint32> differentiate(std::span<const qint32> values) {
  std::vector<qint32> differences;
  differences.reserve(values.size());
  qint64 last = 0, beforeLast = 0;
  for (const qint64 value : values) {
    // 64 bits hold the exact difference; the cast wraps it, which `integrate` undoes.
    differences.push_back(static_cast<qint32>(value - 2 * last + beforeLast));
    beforeLast = std::exchange(last, value);
  }
  return differences;
}

}  // namespace

std::vector<qint32> ReadArray(ByteReader& in, size_t count) {
  const quint8 packing = in.Byte();
  // A value takes at least one bit. Checked before the allocation, so that a false count cannot
  // claim memory out of proportion to the data.
  Require(count / 8 <= static_cast<size_t>(in.Rest().size()), "a stroke has fewer points than it says");
  std::vector<qint32> values(count);
  BitReader bits(in);
  const bool areDifferences = packing >= 0x20;

  if (packing < 0x40) {
    const int width = packing % 32 ? packing % 32 : 32;
    // The first two differences are numbers of whole bytes. `bits` has not taken a byte by then,
    // so both can read from `in`.
    for (size_t i = 0; i < count; ++i)
      values[i] = static_cast<qint32>(areDifferences && i < 2 ? in.Signed() : bits.ReadSigned(width));
  } else {
    // Below 0x80 the subtraction wraps to a huge index, which is refused too.
    const auto table = static_cast<size_t>(packing - FirstPrefixCode);
    Require(table < std::size(prefixCodes), "a stroke is packed in an unknown way");
    for (qint32& value : values) value = static_cast<qint32>(prefixCodes[table].Read(bits));
  }
  if (areDifferences) integrate(values);
  return values;
}

void WriteArray(QByteArray& out, std::span<const qint32> values) {
  const std::vector<qint32> differences = differentiate(values);
  const PrefixCode* shortest = std::ranges::min_element(prefixCodes, {}, [&](const PrefixCode& code) {
    size_t length = 0;
    for (const qint32 difference : differences) {
      const int k = code.ClassOf(difference);
      length += k + code.Bits[k];
    }
    return length;
  });
  out += static_cast<char>(FirstPrefixCode + (shortest - prefixCodes));
  BitWriter bits(out);
  for (const qint32 difference : differences) shortest->Write(bits, difference);
}

QByteArray UnpackProperty(quint8 packing, QByteArrayView data) {
  if (packing >= 0x80) return {};
  const int bytesEach = packing < 0x20 ? 1 : packing < 0x40 ? 2 : 4;
  const int index = packing % (bytesEach == 4 ? 64 : 32);

  // An index names the bits of an element, and how many elements at the end are only padding.
  constexpr int firstIndexOfWidth[] = {1, 9, 13, 16, 18, 20, 22};
  int width = index == 0 ? 8 : index - 16, padding = 0;
  if (index > 0 && index < 24) {
    width = static_cast<int>(std::ranges::upper_bound(firstIndexOfWidth, index) - firstIndexOfWidth);
    // Index 14 gives a width of 3, whose indices start at 13, and 14 - 13 = 1 element of padding.
    // Two bytes then hold 16 / 3 - 1 = 4 elements.
    padding = index - firstIndexOfWidth[width - 1];
  }
  if (width > 32) return {};

  ByteReader bytes(data);
  BitReader bits(bytes);
  QByteArray unpacked;
  for (qsizetype left = 8 * data.size() / width - padding; left > 0; --left) {
    const quint64 element = bytesEach == 4 ? bits.ReadSigned(width) : bits.Read(width);
    for (int i = 0; i < bytesEach; ++i) unpacked += static_cast<char>(element >> 8 * i);
  }
  return unpacked;
}

}  // namespace Ivra::Ink::Isf
