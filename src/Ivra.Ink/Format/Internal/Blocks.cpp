/*
 * Translates single table entries between the format's tagged bytes and our own values. The
 * readers of blocks take a `ByteReader` by value and go through it tag by tag; `ReadTransform`,
 * `SkipValue` and `readSize` take it by reference, as the caller reads on behind what they
 * consume. `ReadAttributes` starts from `DefaultAttributes`, so a missing entry keeps its default,
 * apart from the sizes, which are settled at the end. `WriteAttributes` writes entries that
 * `ReadAttributes` understands, with sizes rounded to whole himetric.
 */
#include "Ivra.Ink/Format/Internal/Blocks.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "Ivra.Ink/Format/Internal/Packing.h"

namespace Ivra::Ink::Isf {
namespace {

// Pen sizes, in himetric.
constexpr double DefaultSize = 53, UnstatedSize = 25, MostSize = 30'000;

// Sizes of 0 or less fall back to the default: 53 himetric / 26.458 is about 2 units.
double toUnits(double size) { return (size <= 0 ? DefaultSize : std::min(size, MostSize)) / HimetricPerUnit; }

/// Whole himetric, perhaps followed by thousandths to add.
double readSize(ByteReader& in) {
  const auto whole = static_cast<double>(in.Unsigned());
  if (in.AtEnd() || in.Rest().front() != SizeFraction) return whole;
  in.Byte();
  // The length leaves out the packing byte. A fraction of more than 8 bytes is passed over
  // undecoded, so the next entry is still found.
  const quint64 length = in.Unsigned();
  const quint8 packing = in.Byte();
  const QByteArrayView data = in.Take(length);
  const QByteArray fraction = length <= 8 ? UnpackProperty(packing, data) : QByteArray();
  // Signed, so it can also lower the size: 53 with -80 gives 52.92.
  return fraction.size() < 2 ? whole : whole + ByteReader(fraction).Plain<qint16>() / 1000.0;
}

}  // namespace

InkDrawingAttributes DefaultAttributes() {
  return {.Size = {toUnits(DefaultSize), toUnits(DefaultSize)}, .FitToCurve = false};
}

InkDrawingAttributes ReadAttributes(ByteReader block) {
  InkDrawingAttributes attributes = DefaultAttributes();
  // Held back until the end, because a missing height depends on the tip, which may come later.
  std::optional<double> width, height;
  while (!block.AtEnd()) {
    switch (const quint64 tag = block.Unsigned()) {
      case Color: {
        // Red is in the lowest byte, where `QRgb` has blue, hence the swap: 0x0000FF is red. The
        // alpha is kept, as the transparency may have come before.
        const auto bgr = static_cast<QRgb>(block.Unsigned());
        attributes.Color.setRgb(qBlue(bgr), qGreen(bgr), qRed(bgr), attributes.Color.alpha());
        break;
      }
      case Transparency:
        attributes.Color.setAlpha(255 - static_cast<quint8>(block.Unsigned()));
        break;
      case Width:
        width = readSize(block);
        break;
      case Height:
        height = readSize(block);
        break;
      case Tip:
        attributes.PenTip = block.Unsigned() == 1 ? PenTipShape::Rectangle : PenTipShape::Circle;
        break;
      case Flags: {
        const quint64 flags = block.Unsigned();
        attributes.FitToCurve = flags & FitToCurve;
        attributes.IgnorePressure = flags & IgnorePressure;
        break;
      }
      case RasterOperation:
        attributes.DrawAsHighlighter = block.Take(4).front() == MaskPen;
        break;
      // Read as numbers of variable length; `SkipValue` would take a fixed 2 and 4 bytes for them.
      case PenStyle:
      case CurveFittingError:
        block.Unsigned();
        break;
      default:
        SkipValue(block, tag);
    }
  }
  // A round tip with just a width becomes a circle; a rectangle without a height gets 25 himetric.
  if (!height && attributes.PenTip == PenTipShape::Circle) height = width;
  attributes.Size = {toUnits(width.value_or(UnstatedSize)), toUnits(height.value_or(UnstatedSize))};
  return attributes;
}

QByteArray WriteAttributes(const InkDrawingAttributes& attributes) {
  QByteArray out;
  const auto put = [&out](Tag tag, quint64 value) {
    WriteUnsigned(out, tag);
    WriteUnsigned(out, value);
  };
  // At least 1, as `toUnits` takes 0 for the default size.
  const auto himetric = [](double size) { return std::lround(std::clamp(size * HimetricPerUnit, 1.0, MostSize)); };
  const QColor& color = attributes.Color;

  put(Flags, AntiAliased | (attributes.FitToCurve ? FitToCurve : Flag()) |
                 (attributes.IgnorePressure ? IgnorePressure : Flag()));
  if (const int bgr = color.red() | color.green() << 8 | color.blue() << 16) put(Color, bgr);
  if (color.alpha() < 255) put(Transparency, 255 - color.alpha());
  put(Width, himetric(attributes.Size.width()));
  put(Height, himetric(attributes.Size.height()));
  if (attributes.PenTip == PenTipShape::Rectangle) put(Tip, 1);
  if (attributes.DrawAsHighlighter) {
    // 9 fits into one byte; the three zeros fill up the four that `ReadAttributes` takes.
    put(RasterOperation, MaskPen);
    out.append(3, '\0');
  }
  return out;
}

std::vector<quint64> ReadDescriptor(ByteReader block) {
  // X and Y are there unless a tag removes them: a block with just 56 gives X, Y and pressure.
  std::vector<quint64> arrays{X, Y};
  while (!block.AtEnd()) {
    const quint64 tag = block.Unsigned();
    if (tag == Buttons || tag == StrokeProperties) break;  // What they announce comes after the arrays.
    if (tag == NoX || tag == NoY)
      std::erase(arrays, tag == NoX ? X : Y);
    else
      arrays.push_back(tag);
    Require(arrays.size() <= 64, "its points have too many properties");
  }
  return arrays;
}

qint64 ReadMostPressure(ByteReader block) {
  while (!block.AtEnd()) {
    const quint64 tag = block.Unsigned();
    // Taking the whole entry at once leaves `block` at the next tag, whatever the entry holds.
    ByteReader entry = block.Block();
    if (tag != Pressure || entry.AtEnd()) continue;
    entry.Signed();  // The least.
    if (!entry.AtEnd()) return entry.Signed();
  }
  return DefaultMostPressure;
}

QTransform ReadTransform(ByteReader& in, quint64 tag, bool inDoubles) {
  const auto next = [&] {
    const double value = inDoubles ? in.Plain<double>() : in.Plain<float>();
    // Also refuses NaN, for which the comparison is false.
    Require(std::abs(value) < 1e30, "a transform is not finite");
    return value;
  };
  // Braces, unlike parentheses, evaluate from left to right.
  switch (tag) {
    case Transform:
      return QTransform{next(), next(), next(), next(), next(), next()};
    case UniformScale: {
      const double scale = next();
      return QTransform::fromScale(scale, scale);
    }
    case Scale:
      return QTransform{next(), 0, 0, next(), 0, 0};
    case Rotation:
      // In hundredths of a degree: 9,000 is a quarter turn, and full turns drop out.
      return QTransform().rotate(static_cast<double>(in.Unsigned() % 36'000) / 100);
    case Translation:
      return QTransform{1, 0, 0, 1, next(), next()};
    case ScaleAndTranslation:
      return QTransform{next(), 0, 0, next(), next(), next()};
    default:
      throw DamagedInkException("a transform is of an unknown kind");
  }
}

void SkipValue(ByteReader& in, quint64 tag) {
  // The lengths of the predefined properties. Those with 0 state their own.
  constexpr quint8 lengths[RasterOperation - X + 1] = {4, 4, 4, 4, 8, 4, 2, 2,  2,  4,  4, 4, 4, 4, 2, 2, 2, 2, 4,
                                                       4, 4, 1, 4, 4, 0, 0, 20, 12, 16, 2, 1, 4, 0, 4, 4, 4, 4, 4};
  const bool isPredefined = tag >= X && tag <= RasterOperation;
  if (isPredefined && lengths[tag - X]) {
    in.Take(lengths[tag - X]);
    return;
  }
  in.Block();
  if (isPredefined || tag == SizeFraction || tag >= FirstCustom) in.Byte();  // Their size omits the packing byte.
}

}  // namespace Ivra::Ink::Isf
