/*
 * Packs strokes into one byte stream: a version, then a block with the tables, a scale and the
 * strokes. Each stroke first chooses its attributes and descriptor, which may add a block to a
 * table and an index to the items. The tables are complete only after the last stroke, so the
 * items gather in a buffer of their own and the tables are put before them at the end.
 */
#include <QHash>
#include <algorithm>
#include <cmath>

#include "Ivra.Ink/Format/InkFormat.h"
#include "Ivra.Ink/Format/Internal/Blocks.h"
#include "Ivra.Ink/Format/Internal/Packing.h"

namespace Ivra::Ink {
namespace {
using namespace Isf;

/// Collects the different blocks that the strokes need.
class Table {
 public:
  Table(Tag table, Tag block, Tag index) : _tableTag(table), _blockTag(block), _indexTag(index) {}

  /// Makes the block hold for the strokes that follow in `items`.
  void Choose(const QByteArray& block, QByteArray& items) {
    if (!_indexOf.contains(block)) {
      // A new block's index is the number of blocks before it, which is also its place in
      // `_blocks`.
      _indexOf.insert(block, _indexOf.size());
      WriteBlock(_blocks, block);
    }
    const qsizetype index = _indexOf[block];
    // `_current` starts at 0, so the first block needs no index. For blocks A, A, B, A an index is
    // written only before the third stroke, 1, and the fourth, 0.
    if (std::exchange(_current, index) == index) return;
    WriteUnsigned(items, _indexTag);
    WriteUnsigned(items, index);
  }

  // To be called after the last `Choose`, as later blocks would be missing.
  QByteArray Item() const {
    const bool isSingle = _indexOf.size() == 1;
    if (isSingle && _indexOf.contains({})) return {};  // Some readers refuse a lone empty block.
    QByteArray item;
    WriteUnsigned(item, isSingle ? _blockTag : _tableTag);
    if (!isSingle) WriteUnsigned(item, _blocks.size());
    return item + _blocks;
  }

 private:
  Tag _tableTag, _blockTag, _indexTag;
  QHash<QByteArray, qsizetype> _indexOf;
  QByteArray _blocks;
  qsizetype _current = 0;
};

// One point off 0.5 is enough; a stroke that has 0.5 throughout is written without pressures.
bool hasPressure(const InkStroke& stroke) {
  return std::ranges::any_of(stroke.Points(), [](const InkPoint& point) { return point.Pressure != 0.5f; });
}

QByteArray contentOf(const InkStroke& stroke, bool withPressure) {
  QByteArray content;
  WriteUnsigned(content, stroke.Points().size());
  std::vector<qint32> values(stroke.Points().size());
  const auto writeArray = [&](float InkPoint::* member, double factor) {
    std::ranges::transform(stroke.Points(), values.begin(), [&](const InkPoint& point) {
      // The clamp comes first, so that rounding and the cast never meet a number beyond
      // `MostHimetric`.
      return static_cast<qint32>(std::lround(std::clamp(point.*member * factor, -MostHimetric, MostHimetric)));
    });
    WriteArray(content, values);
  };
  writeArray(&InkPoint::X, HimetricPerUnit);
  writeArray(&InkPoint::Y, HimetricPerUnit);
  if (withPressure) writeArray(&InkPoint::Pressure, DefaultMostPressure);
  return content;
}

}  // namespace

QByteArray WriteInk(std::span<const InkStroke> strokes) {
  Table attributes(AttributeTable, AttributeBlock, AttributeIndex);
  Table descriptors(DescriptorTable, DescriptorBlock, DescriptorIndex);
  QByteArray items;
  for (const InkStroke& stroke : strokes) {
    const bool withPressure = hasPressure(stroke);
    attributes.Choose(WriteAttributes(stroke.DrawingAttributes()), items);
    // This must agree with what `contentOf` writes: X and Y go unnamed, and only the pressure is
    // listed.
    descriptors.Choose(withPressure ? QByteArray(1, Pressure) : QByteArray(), items);
    WriteUnsigned(items, Stroke);
    WriteBlock(items, contentOf(stroke, withPressure));
  }
  const QByteArray scaleOfOne = QByteArray::fromHex("11 00 00 80 3F");  // The points are in himetric.
  QByteArray stream(1, '\0');                                           // The version.
  // Without strokes the block is empty, and neither tables nor a scale are written.
  WriteBlock(stream, strokes.empty() ? items : attributes.Item() + descriptors.Item() + scaleOfOne + items);
  return stream;
}

}  // namespace Ivra::Ink
