/*
 * Draws strokes as a GIF picture and puts their ink stream into a comment of the same file, so
 * that the result can be both shown and read back. `pixelsOf` draws and splits the channels,
 * giflib reduces the colours, and its encoder writes through `append` into a byte array. The
 * encoder needs its calls in order: version, screen, transparency, image, comment, closing. Once
 * the encoder is open, a failed step skips those after it except the closing, and then the whole
 * call throws.
 */
#include <gif_lib.h>

#include "Ivra.Ink/Drawing/RasterizeInk.h"
#include "Ivra.Ink/Format/InkFormat.h"

namespace Ivra::Ink {
namespace {

constexpr int LargestSide = 4096;
constexpr int Transparent = 255;  // The last entry of the colour table.
// The length of a GIF data block is a single byte, so none can hold more than 255 bytes and the
// ink has to be cut up.
constexpr int LargestBlock = 254;

// One entry for each pixel, row by row. The channels are apart because `GifQuantizeBuffer` takes
// them so.
struct Pixels {
  QSize Size;
  std::vector<GifByteType> Red, Green, Blue;
  std::vector<bool> IsInk;
};

/// GIF knows no half transparent pixels.
Pixels pixelsOf(std::span<const InkStroke> strokes) {
  const QRect area = BoundsOf(strokes).toAlignedRect();
  const int side = std::max(area.width(), area.height());
  // An area of 8192 by 1000 gets 0.5 and is drawn at about 4096 by 500; rounding outwards to whole
  // pixels may add one.
  const double scale = side > LargestSide ? 1.0 * LargestSide / side : 1;
  const QRect scaled = QRectF(QPointF(area.topLeft()) * scale, QSizeF(area.size()) * scale).toAlignedRect();
  QImage drawn = RasterizeInk(strokes, {.Scale = scale, .Area = scaled});
  if (drawn.isNull()) drawn = QImage(1, 1, QImage::Format_ARGB32), drawn.fill(Qt::transparent);
  // This format has 32 bits a pixel, as the `QRgb` pointer below needs, and colours that are not
  // multiplied by their alpha, so soft edges keep the pen's colour.
  drawn.convertTo(QImage::Format_ARGB32);

  Pixels pixels{.Size = drawn.size()};
  for (int y = 0; y < drawn.height(); ++y) {
    const auto* line = reinterpret_cast<const QRgb*>(drawn.constScanLine(y));
    for (int x = 0; x < drawn.width(); ++x) {
      pixels.Red.push_back(static_cast<GifByteType>(qRed(line[x])));
      pixels.Green.push_back(static_cast<GifByteType>(qGreen(line[x])));
      pixels.Blue.push_back(static_cast<GifByteType>(qBlue(line[x])));
      // A pixel counts as ink from an alpha of 96 out of 255, a little over a third; fainter ones
      // become fully transparent.
      pixels.IsInk.push_back(qAlpha(line[x]) >= 96);
    }
  }
  return pixels;
}

// Called by giflib for its output, with `UserData` being the pointer that `EGifOpen` was given.
// Returning less than `count` would count as a failed write.
int append(GifFileType* gif, const GifByteType* bytes, int count) {
  static_cast<QByteArray*>(gif->UserData)->append(reinterpret_cast<const char*>(bytes), count);
  return count;
}

void require(bool isDone) {
  if (!isDone) throw Exception("The picture of the ink cannot be written.");
}

}  // namespace

QByteArray WriteInkGif(std::span<const InkStroke> strokes) {
  Pixels pixels = pixelsOf(strokes);
  const auto [width, height] = std::pair(pixels.Size.width(), pixels.Size.height());
  std::vector<GifByteType> indexed(pixels.Red.size());
  std::array<GifColorType, 256> table{};
  // Asks for 255 colours, which take the entries 0 to 254 and leave the last one free.
  int colors = Transparent;
  require(GifQuantizeBuffer(width, height, &colors, pixels.Red.data(), pixels.Green.data(), pixels.Blue.data(),
                            indexed.data(), table.data()) == GIF_OK);
  for (size_t i = 0; i < indexed.size(); ++i)
    if (!pixels.IsInk[i]) indexed[i] = Transparent;

  QByteArray result;
  // The map has all 256 entries, since giflib takes only powers of two.
  const std::unique_ptr<ColorMapObject, void (*)(ColorMapObject*)> map(GifMakeMapObject(256, table.data()),
                                                                       GifFreeMapObject);
  GifFileType* const gif = EGifOpen(&result, append, nullptr);
  require(gif && map);
  const GraphicsControlBlock look{.TransparentColor = Transparent};
  std::array<GifByteType, 4> control{};
  EGifGCBToExtension(&look, control.data());
  // Must come before the screen, as the version is written along with it. Transparency needs the
  // newer one.
  EGifSetGifVersion(gif, true);

  bool isDone = EGifPutScreenDesc(gif, width, height, 8, Transparent, map.get()) == GIF_OK &&
                EGifPutExtension(gif, GRAPHICS_EXT_FUNC_CODE, 4, control.data()) == GIF_OK &&
                EGifPutImageDesc(gif, 0, 0, width, height, false, nullptr) == GIF_OK;
  for (int y = 0; isDone && y < height; ++y) isDone = EGifPutLine(gif, &indexed[size_t(y) * width], width) == GIF_OK;

  const QByteArray ink = WriteInk(strokes);
  isDone = isDone && EGifPutExtensionLeader(gif, COMMENT_EXT_FUNC_CODE) == GIF_OK;
  // A stream of 600 bytes goes out as blocks of 254, 254 and 92.
  for (int at = 0; isDone && at < ink.size(); at += LargestBlock)
    isDone = EGifPutExtensionBlock(gif, std::min(LargestBlock, int(ink.size()) - at), ink.constData() + at) == GIF_OK;
  isDone = isDone && EGifPutExtensionTrailer(gif) == GIF_OK;
  // The closing stands first in the expression so that it also runs after a failure and frees the
  // encoder. It writes the end of the file, so `result` is complete only now.
  isDone = EGifCloseFile(gif, nullptr) == GIF_OK && isDone;
  require(isDone);
  return result;
}

}  // namespace Ivra::Ink
