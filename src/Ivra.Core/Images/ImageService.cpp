#include "Ivra.Core/Images/ImageService.h"

#include <span>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Imaging/Imaging.h"

namespace Ivra::Core::ImageService {
namespace {

constexpr Logger logger{"ImageService"};

constexpr int SampleWidth = 300;
/// Between the channels of a pixel that counts as grey.
constexpr int MostGreySpread = 15;

QColor AverageColor(const QImage& image) {
  qint64 red = 0, green = 0, blue = 0, count = 0;
  for (int y = 0; y < image.height(); ++y) {
    for (const QRgb pixel : std::span(reinterpret_cast<const QRgb*>(image.constScanLine(y)), image.width())) {
      const auto [darkest, brightest] = std::minmax({qRed(pixel), qGreen(pixel), qBlue(pixel)});
      if (brightest - darkest <= MostGreySpread) continue;
      red += qRed(pixel);
      green += qGreen(pixel);
      blue += qBlue(pixel);
      ++count;
    }
  }
  const auto mean = [&](qint64 sum) { return count == 0 ? 0 : static_cast<int>(sum / count); };
  return {mean(red), mean(green), mean(blue)};
}

}  // namespace

Task<std::shared_ptr<ImageInfo>> GetInfoAsync(std::shared_ptr<IIvraFile> file, bool loadSize) {
  const auto info = ImageInfo::Of(std::move(file));
  if (info && loadSize) co_await info->EnsureSizeLoadedAsync();
  co_return info;
}

Task<std::shared_ptr<ImageInfo>> GetInfoAsync(QByteArray encoded) {
  if (encoded.isEmpty()) co_return nullptr;
  const auto info = std::make_shared<ImageInfo>(std::move(encoded));
  co_await info->EnsureSizeLoadedAsync();
  co_return info;
}

Task<std::shared_ptr<ImageInfo>> GetInfoAsync(std::shared_ptr<ByteStream> stream) {
  try {
    co_return stream ? co_await GetInfoAsync(co_await stream->ToBytesAsync()) : nullptr;
  } catch (const Exception&) {
    co_return nullptr;
  }
}

Task<std::shared_ptr<ImageInfo>> GetInfoAsync(QImage image, std::optional<QSize> originalSize) {
  if (image.isNull()) co_return nullptr;
  QByteArray encoded =
      co_await RunInBackground([image] { return image.hasAlphaChannel() ? EncodePng(image) : EncodeJpeg(image); });
  co_return std::make_shared<ImageInfo>(std::move(encoded), originalSize.value_or(image.size()));
}

Task<QColor> GetAverageColorAsync(std::shared_ptr<IIvraFile> file) {
  try {
    if (!file) throw ArgumentException("There is no file.");
    co_return co_await Framework::ReadPictureAsync(
        file, [](QIODevice& device) { return AverageColor(Framework::SampleImage(device, SampleWidth)); });
  } catch (const std::exception&) {
    logger.Error("failed to determine average color of " + (file ? file->Path().ToString() : QString()),
                 std::current_exception());
    co_return QColor(0, 0, 0, 0);
  }
}

}  // namespace Ivra::Core::ImageService
