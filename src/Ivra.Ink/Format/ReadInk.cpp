/*
 * Turns a byte stream of tagged items into strokes. Items are taken in order, and the tables,
 * blocks and indices among them set the attributes, value layout, greatest pressure and transform
 * for the strokes that come after. Each stroke is decoded against the state at its place in the
 * stream, so the order of items matters. Damage within one stroke costs only that stroke, while
 * damage between items ends the reading. Either way the readable strokes travel in the exception.
 */
#include <algorithm>

#include "Ivra.Ink/Format/InkFormat.h"
#include "Ivra.Ink/Format/Internal/Blocks.h"
#include "Ivra.Ink/Format/Internal/Packing.h"
#include "Ivra.Ink/Format/Internal/Wrapping.h"

namespace Ivra::Ink {
namespace {
using namespace Isf;

// A few bytes can announce far more than any page holds.
constexpr size_t MostPoints = 16'000'000, MostStrokes = 1'000'000, MostTableEntries = 100'000;

/// Entries, and the choice among them that holds for the strokes to come.
template <class T>
struct Table {
  // Holds as long as the stream has brought no entry and the index is still 0.
  T Default{};
  std::vector<T> Entries{};
  quint64 Index = 0;

  void Add(T entry) {
    Require(Entries.size() < MostTableEntries, "a table is too long");
    Entries.push_back(std::move(entry));
  }
  // A new table replaces the old entries but keeps the index, so an index that was read earlier
  // still applies.
  void ReadBlocks(ByteReader table, T (*read)(ByteReader)) {
    Entries.clear();
    while (!table.AtEnd()) Add(read(table.Block()));
  }
  // The index is checked here, at use, since its table may come later or be replaced. With three
  // entries, index 2 gives the last one and index 3 is damage.
  const T& Current() const {
    if (Entries.empty() && Index == 0) return Default;
    Require(Index < Entries.size(), "an index lies outside its table");
    return Entries[Index];
  }
};

class StreamReader {
 public:
  std::vector<InkStroke> Read(const QByteArray& data) && {
    noteDamage([&] {
      ByteReader in(data);
      Require(in.Unsigned() == 0, "its version is unknown");
      const quint64 size = in.Unsigned();
      // The announced size is cut to what is there: with 100 bytes announced and 60 left, those 60
      // are still read as items.
      ByteReader items(in.Rest().first(std::min<quint64>(size, in.Rest().size())));
      while (!items.AtEnd()) readItem(items);
      in.Take(size);  // Only now, so that a stream that was cut off still gives its first strokes.
    });
    if (!_damage.isEmpty()) throw DamagedInkException(_damage, std::move(_strokes));
    return std::move(_strokes);
  }

 private:
  // Keeps only the first reason for damage. Calls nest: what fails within a stroke is caught by
  // the inner call, so the loop over the items in `Read` goes on.
  void noteDamage(auto read) {
    try {
      read();
    } catch (const DamagedInkException& damage) {
      if (_damage.isEmpty()) _damage = damage.Why;
    }
  }

  void readItem(ByteReader& in) {
    const quint64 tag = in.Unsigned();
    if (tag >= Transform && tag <= QuadTransform) {
      // A lone transform replaces the whole table, after which only index 0 fits.
      _transforms.Entries = {ReadTransform(in, tag, false)};
      return;
    }
    switch (tag) {
      case Stroke:
        // Checked outside the inner `noteDamage`, so going over the limit ends the whole reading.
        // Taking the block there as well puts `in` behind the stroke before its content is
        // decoded.
        Require(++_strokeCount <= MostStrokes, "it has too many strokes");
        return noteDamage([this, stroke = in.Block()] { readStroke(stroke); });
      case AttributeTable:
        return _attributes.ReadBlocks(in.Block(), ReadAttributes);
      case DescriptorTable:
        return _descriptors.ReadBlocks(in.Block(), ReadDescriptor);
      case MetricTable:
        return _mostPressures.ReadBlocks(in.Block(), ReadMostPressure);
      case TransformTable:
      case DoubleTransformTable:
        return readTransforms(in.Block(), tag == DoubleTransformTable);
      case AttributeBlock:
        return _attributes.Entries.assign(1, ReadAttributes(in.Block()));
      case DescriptorBlock:
        return _descriptors.Entries.assign(1, ReadDescriptor(in.Block()));
      case MetricBlock:
        return _mostPressures.Entries.assign(1, ReadMostPressure(in.Block()));
      case AttributeIndex:
        _attributes.Index = in.Unsigned();
        return;
      case DescriptorIndex:
        _descriptors.Index = in.Unsigned();
        return;
      case MetricIndex:
        _mostPressures.Index = in.Unsigned();
        return;
      case TransformIndex:
        _transforms.Index = in.Unsigned();
        return;
      case InkSpace:
        // The values are dropped, but they must be read so that the next tag is found at its
        // place.
        for (int side = 0; side < 4; ++side) in.Signed();
        return;
      default:
        return SkipValue(in, tag);
    }
  }

  /// A table in doubles refines the entries of the table before it.
  void readTransforms(ByteReader table, bool inDoubles) {
    if (!inDoubles) _transforms.Entries.clear();
    // Entries are matched by position: a table of three in doubles, after one of two, overwrites
    // the first two and adds the third.
    for (size_t i = 0; !table.AtEnd(); ++i) {
      if (i == _transforms.Entries.size()) _transforms.Add({});
      _transforms.Entries[i] = ReadTransform(table, table.Unsigned(), inDoubles);
    }
  }

  void readStroke(ByteReader in) {
    const quint64 count = in.Unsigned();
    if (count == 0) return;
    const std::vector<quint64>& arrays = _descriptors.Current();
    Require(!arrays.empty(), "a stroke's points have no values");
    // Written as a subtraction because a huge count could make a sum wrap round. `_pointCount`
    // stays within the limit, so the difference cannot fall below zero.
    Require(count <= MostPoints - _pointCount, "it has too many points");

    std::vector<qint32> xs, ys, pressures;
    for (const quint64 tag : arrays) {
      std::vector<qint32> values = ReadArray(in, count);
      // Arrays of other tags are unpacked as well and then dropped, because the next array starts
      // where they end.
      if (tag == X || tag == Y || tag == Pressure) (tag == X ? xs : tag == Y ? ys : pressures) = std::move(values);
    }
    _pointCount += count;
    // A stroke without X or Y values gets zeros for them, so the loop below can index both.
    xs.resize(count);
    ys.resize(count);

    const QTransform& transform = _transforms.Current();
    Require(transform.determinant() != 0, "a transform has no inverse");
    const auto mostPressure = static_cast<float>(_mostPressures.Current());
    const auto toUnits = [](double himetric) {
      return static_cast<float>(std::clamp(himetric, -MostHimetric, MostHimetric) / HimetricPerUnit);
    };
    std::vector<InkPoint> points(count);
    for (size_t i = 0; i < count; ++i) {
      const QPointF place = transform.map(QPointF(xs[i], ys[i]));
      points[i] = {toUnits(place.x()), toUnits(place.y())};
      // Without pressure values, or with a greatest pressure of zero or less, the point keeps its
      // default. With a greatest of 1000, a value of 250 gives 0.25, and 1200 is cut to 1.
      if (!pressures.empty() && mostPressure > 0)
        points[i].Pressure = std::clamp(static_cast<float>(pressures[i]) / mostPressure, 0.f, 1.f);
    }
    _strokes.emplace_back(std::move(points), _attributes.Current());
  }

  Table<InkDrawingAttributes> _attributes{DefaultAttributes()};
  Table<std::vector<quint64>> _descriptors{{X, Y}};
  Table<qint64> _mostPressures{DefaultMostPressure};
  Table<QTransform> _transforms{QTransform()};
  std::vector<InkStroke> _strokes;
  size_t _strokeCount = 0, _pointCount = 0;
  QString _damage;
};

}  // namespace

std::vector<InkStroke> ReadInk(const QByteArray& data) { return StreamReader().Read(Unwrap(data)); }

}  // namespace Ivra::Ink
