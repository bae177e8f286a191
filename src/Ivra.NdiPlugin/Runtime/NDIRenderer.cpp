#include "Ivra.NdiPlugin/Runtime/NDIRenderer.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::NdiPlugin {
namespace {

constexpr Logger logger{"NDIRenderer"};

constexpr int BytesPerPixel = 4, LongestSide = 16384;
/// The sender's shape travels with the frame, as a text of the image.
constexpr auto RatioKey = "ratio";

/// Null for a frame that is not what it claims.
QImage ToImage(const NdiVideoFrame& frame) {
  if (std::min(frame.Width, frame.Height) <= 0 || std::max(frame.Width, frame.Height) > LongestSide) {
    logger.Warn(Format("Video frame size is invalid {0}x{1}, skip frame.", frame.Height, frame.Width));
    return {};
  }
  const qsizetype row = qsizetype(frame.Width) * BytesPerPixel, stride = frame.Stride;
  if (stride < row || frame.Bgra.size() < stride * (frame.Height - 1) + row) {
    logger.Warn("Video frame data is invalid, skip frame.");
    return {};
  }
  QImage image(frame.Width, frame.Height, QImage::Format_ARGB32);
  for (int y = 0; y < image.height(); ++y) std::memcpy(image.scanLine(y), frame.Bgra.data() + y * stride, row);
  image.convertTo(QImage::Format_ARGB32_Premultiplied);

  const bool isPlausible = frame.AspectRatio > 0.01 && frame.AspectRatio < 100;
  image.setText(RatioKey, QString::number(isPlausible ? frame.AspectRatio : 1.0 * frame.Width / frame.Height, 'g', 17));
  return image;
}

}  // namespace

NDIRenderer::NDIRenderer(NdiRuntime& runtime, Platform::ILiveMedia& media, const QString& source,
                         const QString& receiverName) {
  logger.Info("Connect to " + source);
  if (source.isEmpty()) throw ArgumentException("sourceName can not be null or empty.");

  const auto [speakers, play] = media.OpenSpeakers([this](const QString&) {
    logger.Error("Cannot initialize audio device, audio playback disabled");
    _speakers.reset();
  });
  _speakers = speakers;
  const INdiReception::Handlers handlers{
      .OnVideo = [frames = _feed.Sink()](const NdiVideoFrame& frame) { frames(ToImage(frame)); },
      .OnAudio = play,
      .OnStatus = [url = _webControlUrl](QString address) { Framework::PostHome([url, address] { *url = address; }); },
  };
  _receiving = runtime.Run("NdiReceiveThread:" + receiverName, [=](INdiLibrary& library, std::stop_token token) {
    const auto reception = library.CreateReception(source, receiverName);
    while (reception && !token.stop_requested()) reception->Capture(1000ms, handlers);
  });
}

void NDIRenderer::onFrame(const QImage& frame) {
  if (std::exchange(_size, frame.size()) != frame.size()) {
    _ratio = frame.text(RatioKey).toDouble();
    logger.Info(Format("Video frame size: {0}x{1}, ratio:{2}", _size.width(), _size.height(), _ratio));
  }
  Safe::Run("video frame processing error", [&] { VideoFrameReceived.Raise(frame, _ratio); });
}

}  // namespace Ivra::NdiPlugin
