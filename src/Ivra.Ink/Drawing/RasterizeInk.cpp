/*
 * Turns strokes into pixels in two steps: `Coverage` gathers how strongly one shape covers its
 * pixels, and `ApplyTo` then changes the image by these values. `draw` does so to blend a stroke's
 * colour, `cutToMask` to fade out what lies beyond the mask. `RasterizeInk` sets the order: clear,
 * highlighters, their common opacity, other strokes, mask. Units, pixels of the page, and pixels
 * counted from the corner of an image or coverage all meet here, so mind which one a value is in.
 */
#include "Ivra.Ink/Drawing/RasterizeInk.h"

#include <QPainter>
#include <algorithm>
#include <cmath>

#include "Ivra.Ink/Drawing/Internal/Outline.h"

namespace Ivra::Ink {
namespace {

constexpr double tolerance = 0.1;  // In pixels.

/// All four channels times `alpha` / 255, two at a time.
QRgb scaled(QRgb color, uint alpha) {
  // Each channel has 16 bits of room, so neither product spills into the other. Adding 128 and
  // then the product's own high byte divides by 255 with rounding: 255 times 128 gives 32,640,
  // then 32,768, then 32,896, whose high byte is 128.
  const auto two = [alpha](uint channels) {
    const uint product = (channels & 0x00FF00FF) * alpha + 0x00800080;
    return (product + (product >> 8 & 0x00FF00FF)) >> 8 & 0x00FF00FF;
  };
  return two(color) | two(color >> 8) << 8;
}

/// How much of each pixel one shape covers, so that it is blended once however often it crosses itself.
class Coverage {
 public:
  Coverage(const QRect& pixels, double scale)
      : _pixels(pixels), _scale(scale), _values(pixels.size(), QImage::Format_Alpha8) {
    _values.fill(0);
  }

  void Add(const InkStroke& stroke) {
    const InkDrawingAttributes& pen = stroke.DrawingAttributes();
    if (pen.PenTip != PenTipShape::Circle || pen.Size.width() != pen.Size.height())
      return Add(OutlineOf(stroke, tolerance / _scale));

    const auto discOf = [&](const InkPoint& point) {
      // Half a pixel is taken off because pixel centres lie at halves: with a scale of 2 and
      // pixels from 10, X = 5.25 becomes 10.5 - 10 - 0.5 = 0, the first pixel's centre.
      return Disc{static_cast<float>(point.X * _scale - _pixels.x() - 0.5),
                  static_cast<float>(point.Y * _scale - _pixels.y() - 0.5),
                  static_cast<float>(pen.Size.width() * pen.TipScale(point.Pressure) * _scale / 2)};
    };
    const std::vector<InkPoint> line = CentreLineOf(stroke, tolerance / _scale);
    for (size_t i = 1; i < line.size(); ++i) sweep(discOf(line[i - 1]), discOf(line[i]));
  }

  void Add(const QPainterPath& units) {
    QPainter painter(&_values);
    painter.setRenderHint(QPainter::Antialiasing);
    // The shift comes first, as it is in pixels and the path in units.
    painter.translate(-_pixels.topLeft());
    painter.scale(_scale, _scale);
    painter.fillPath(units, Qt::black);
  }

  /// Replaces each pixel that this has a value for by `change(pixel, value)`. The image starts at `corner`.
  void ApplyTo(QImage& image, QPoint corner, auto change) const {
    const QPoint offset = _pixels.topLeft() - corner;
    for (int y = 0, width = _pixels.width(); y < _pixels.height(); ++y) {
      const uchar* values = _values.constScanLine(y);
      QRgb* row = reinterpret_cast<QRgb*>(image.scanLine(offset.y() + y)) + offset.x();
      for (int x = 0; x < width; ++x) row[x] = change(row[x], values[x]);
    }
  }

 private:
  /// In our own pixels, whose centres are whole numbers.
  struct Disc {
    float X, Y, Radius;
  };

  /// A pixel is covered by as much as its centre lies within the disc that passes nearest to it.
  void sweep(Disc from, Disc to) {
    const float reach = std::max({from.Radius, to.Radius, 0.5f}) + 0.5f;
    // A half-open range of the pixels within reach. For a disc at 10 with radius 2, `reach` is 2.5
    // and the range is 8 to 13, so 8 to 12 are visited. Clamping precedes the cast, which is
    // undefined for a value beyond `int`.
    const auto range = [reach](float a, float b, int length) {
      const auto bounded = [length](float value) { return static_cast<int>(std::clamp<double>(value, 0, length)); };
      return std::pair(bounded(std::min(a, b) - reach + 1), bounded(std::max(a, b) + reach + 1));
    };
    const auto [first, last] = range(from.X, to.X, _pixels.width());
    const auto [top, bottom] = range(from.Y, to.Y, _pixels.height());
    if (first == last) return;
    // Eight pixels cost no more than one, so a row takes whole groups of them, even where some are out of reach.
    const int width = std::min((last - first + 7) / 8 * 8, _pixels.width());
    // Moved left where a group would pass the row's end: in a row of 20, pixels 18 to 19 become 12
    // to 19.
    const int left = std::min(first, _pixels.width() - width);

    const float alongX = to.X - from.X, alongY = to.Y - from.Y;
    // The floor keeps two equal points from dividing by zero; `share` is then 0.
    const float perSquaredLength = 1 / std::max(alongX * alongX + alongY * alongY, 1e-6f);
    for (int y = top; y < bottom; ++y) {
      uchar* values = _values.scanLine(y);
#pragma clang loop vectorize_width(8) interleave(disable)
      for (int x = left; x < left + width; ++x) {
        const float dx = static_cast<float>(x) - from.X, dy = static_cast<float>(y) - from.Y;
        const float share = std::clamp((dx * alongX + dy * alongY) * perSquaredLength, 0.f, 1.f);
        const float gapX = dx - share * alongX, gapY = dy - share * alongY;
        const float radius = from.Radius + share * (to.Radius - from.Radius);
        const float inside = std::max(radius, 0.5f) + 0.5f - std::sqrt(gapX * gapX + gapY * gapY);
        const float strength = std::min(2 * radius, 1.f);  // A line thinner than a pixel grows paler instead.
        // The greater value wins, so pieces of a stroke do not add up at joints and crossings.
        values[x] = std::max(values[x], static_cast<uchar>(std::clamp(inside, 0.f, 1.f) * strength * 255));
      }
    }
  }

  QRect _pixels;
  double _scale;
  QImage _values;
};

void draw(QImage& image, QPoint corner, const InkStroke& stroke, QRgb color, const InkViewport& viewport) {
  const QRect pixels = viewport.PixelsOf(stroke.BoundingRect());
  if (pixels.isEmpty()) return;
  Coverage coverage(pixels, viewport.Scale);
  coverage.Add(stroke);
  // Source over, premultiplied: opaque black with a coverage of 128 over opaque white leaves 127
  // of the white, and an alpha of 128 + 127 = 255.
  coverage.ApplyTo(image, corner, [solid = qPremultiply(color)](QRgb below, uint value) {
    const QRgb ink = scaled(solid, value);
    return ink + scaled(below, 255 - qAlpha(ink));
  });
}

void cutToMask(QImage& image, QPoint corner, const InkViewport& viewport) {
  QPainterPath shape;
  shape.addPolygon(viewport.Mask);
  // Spans the whole area rather than the mask's bounds, since pixels outside the mask must be
  // multiplied by 0.
  Coverage mask(viewport.Area, viewport.Scale);
  mask.Add(shape);
  mask.ApplyTo(image, corner, scaled);
}

void changeEach(QImage& image, const QRect& pixels, auto change) {
  for (int y = pixels.top(); y <= pixels.bottom(); ++y) {
    QRgb* const row = reinterpret_cast<QRgb*>(image.scanLine(y)) + pixels.x();
    std::transform(row, row + pixels.width(), row, change);
  }
}

}  // namespace

QRect InkViewport::PixelsOf(const QRectF& units) const {
  const QRectF pixels(units.topLeft() * Scale, units.size() * Scale);
  // Cut to the area while still in floating point, so that far-away bounds cannot overflow `int`.
  // The extra pixel leaves room for soft edges.
  return (pixels.adjusted(-1, -1, 1, 1) & QRectF(Area)).toAlignedRect() & Area;
}

QRectF InkViewport::UnitsOf(const QRect& pixels) const {
  const QRectF reach = pixels.adjusted(-1, -1, 1, 1);
  return {reach.topLeft() / Scale, reach.size() / Scale};
}

void RasterizeInk(std::span<const InkStroke> strokes, const InkViewport& viewport, QImage& image, QPoint corner) {
  const QRect pixels = viewport.Area.translated(-corner);
  changeEach(image, pixels, [](QRgb) { return 0; });
  const auto isHighlighter = [](const InkStroke& stroke) { return stroke.DrawingAttributes().DrawAsHighlighter; };
  for (const InkStroke& stroke : strokes)
    if (isHighlighter(stroke)) draw(image, corner, stroke, stroke.DrawingAttributes().Color.rgb(), viewport);
  // Highlighters were drawn opaque, so that overlaps do not darken; now their layer turns
  // translucent as a whole. This must happen before the other strokes are drawn, or they would
  // pale too.
  if (std::ranges::any_of(strokes, isHighlighter))
    changeEach(image, pixels, [](QRgb pixel) { return scaled(pixel, HighlighterAlpha); });
  for (const InkStroke& stroke : strokes)
    if (!isHighlighter(stroke)) draw(image, corner, stroke, stroke.DrawingAttributes().Color.rgba(), viewport);
  if (!viewport.Mask.empty()) cutToMask(image, corner, viewport);
}

QImage RasterizeInk(std::span<const InkStroke> strokes, const InkViewport& viewport) {
  const auto isNear = [area = viewport.UnitsOf(viewport.Area)](const InkStroke& stroke) {
    return area.intersects(stroke.BoundingRect());
  };
  if (viewport.Area.isEmpty() || std::ranges::none_of(strokes, isNear)) return {};
  // Starts uninitialised; the call below clears it, as the area fills it exactly.
  QImage image(viewport.Area.size(), QImage::Format_ARGB32_Premultiplied);
  RasterizeInk(strokes, viewport, image, viewport.Area.topLeft());
  return image;
}

}  // namespace Ivra::Ink
