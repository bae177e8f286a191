#include "Ivra.Platform/Live/Engine/FrameImage.h"

extern "C" {
#include <libswscale/swscale.h>
}
#include <QTransform>
#include <algorithm>
#include <array>
#include <memory>

namespace Ivra::Platform {
namespace {

using enum QVideoFrameFormat::PixelFormat;

/// None has alpha: cameras leave anything in its place.
constexpr std::pair<QVideoFrameFormat::PixelFormat, AVPixelFormat> layouts[] = {
    {Format_YUYV, AV_PIX_FMT_YUYV422},  {Format_UYVY, AV_PIX_FMT_UYVY422},    {Format_YUV420P, AV_PIX_FMT_YUV420P},
    {Format_YV12, AV_PIX_FMT_YUV420P},  {Format_YUV422P, AV_PIX_FMT_YUV422P}, {Format_NV12, AV_PIX_FMT_NV12},
    {Format_NV21, AV_PIX_FMT_NV21},     {Format_P010, AV_PIX_FMT_P010},       {Format_Y8, AV_PIX_FMT_GRAY8},
    {Format_Y16, AV_PIX_FMT_GRAY16},    {Format_ARGB8888, AV_PIX_FMT_0RGB},   {Format_XRGB8888, AV_PIX_FMT_0RGB},
    {Format_ABGR8888, AV_PIX_FMT_0BGR}, {Format_XBGR8888, AV_PIX_FMT_0BGR},   {Format_RGBA8888, AV_PIX_FMT_RGB0},
    {Format_RGBX8888, AV_PIX_FMT_RGB0}, {Format_BGRA8888, AV_PIX_FMT_BGR0},   {Format_BGRX8888, AV_PIX_FMT_BGR0},
};

int colorsOf(const QVideoFrameFormat& format) {
  const auto space = format.colorSpace();
  if (space == QVideoFrameFormat::ColorSpace_BT2020) return SWS_CS_BT2020;
  const bool isUnnamed = space == QVideoFrameFormat::ColorSpace_Undefined;
  const bool isHd = isUnnamed ? format.frameHeight() > 576 : space == QVideoFrameFormat::ColorSpace_BT709;
  return isHd ? SWS_CS_ITU709 : SWS_CS_ITU601;
}

}  // namespace

QImage ImageOf(QVideoFrame frame) {
  const QVideoFrameFormat format = frame.surfaceFormat();
  const auto* layout = std::ranges::find(layouts, format.pixelFormat(), [](const auto& each) { return each.first; });
  if (layout == std::end(layouts) || !frame.map(QVideoFrame::ReadOnly)) return frame.toImage();  // Qt decodes JPEGs.

  // The scaler reads and writes whole vectors, also beyond the last line, where a camera's memory may end.
  constexpr int vector = 64;
  std::array<QByteArray, 4> planes;
  const uint8_t* sources[4]{};
  int strides[4]{};
  for (int i = 0; i < frame.planeCount(); ++i) {
    strides[i] = frame.bytesPerLine(i);
    planes[i].reserve(frame.mappedBytes(i) + strides[i] + vector);
    planes[i].append(reinterpret_cast<const char*>(frame.bits(i)), frame.mappedBytes(i));
    sources[i] = reinterpret_cast<const uint8_t*>(planes[i].constData());
  }
  frame.unmap();
  if (layout->first == Format_YV12) std::swap(sources[1], sources[2]);

  const int width = frame.width(), height = frame.height();
  QImage padded(width + vector, height + 1, QImage::Format_RGBX8888);
  const std::unique_ptr<SwsContext, decltype(&sws_freeContext)> scaler(
      sws_getContext(width, height, layout->second, width, height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr,
                     nullptr),
      sws_freeContext);
  if (!scaler || padded.isNull()) return {};
  const int* colors = sws_getCoefficients(colorsOf(format));
  const bool isFull = format.colorRange() == QVideoFrameFormat::ColorRange_Full;
  sws_setColorspaceDetails(scaler.get(), colors, isFull, colors, 1, 0, 1 << 16, 1 << 16);
  uint8_t* const targets[4] = {padded.bits()};
  const int lineSizes[4] = {static_cast<int>(padded.bytesPerLine())};
  sws_scale(scaler.get(), sources, strides, 0, height, targets, lineSizes);
  const QImage image = padded.copy(0, 0, width, height);
  return image.transformed(QTransform().rotate(frame.rotationAngle())).mirrored(frame.mirrored(), false);
}

}  // namespace Ivra::Platform
