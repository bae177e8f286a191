#include "Ivra.Core/Images/FileMaskInfo.h"

#include <QPainter>

#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::Core {
namespace {

constexpr Logger logger{"FileMaskInfo"};

Framework::Shape ReadShapeOrSquare(const std::optional<QString>& markup) {
  if (auto shape = markup ? Framework::ReadShape(*markup) : std::nullopt) return *shape;
  logger.Warn("failed to load shape");
  Framework::Shape square{.Fill = Qt::black};
  square.Outline.addRect(0, 0, 10, 10);
  return square;
}

QImage Paint(const Framework::Shape& shape, const QImage& picture, int maxSize) {
  const QSizeF ownSize = shape.Outline.boundingRect().size().scaled(maxSize, maxSize, Qt::KeepAspectRatio);
  QImage canvas(picture.isNull() ? ownSize.toSize().expandedTo({1, 1}) : picture.size(),
                QImage::Format_ARGB32_Premultiplied);
  canvas.fill(Qt::transparent);
  QPainter painter(&canvas);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.fillPath(shape.StretchedOver(canvas.rect()), picture.isNull() ? QBrush(shape.Fill) : QBrush(picture));
  painter.end();
  return canvas;
}

}  // namespace

FileMaskInfo::FileMaskInfo(std::optional<QString> markup)
    : _markup(std::move(markup)), _shape(ReadShapeOrSquare(_markup)) {}

Task<std::shared_ptr<const FileMaskInfo>> FileMaskInfo::CreateFromAsync(std::shared_ptr<IIvraFile> file) {
  std::optional<QString> markup;
  try {
    if (file->FileType().endsWith("kvxaml"))
      markup = co_await file->ReadTextAsync();
    else
      logger.Warn("Unknown mask file type: " + file->FileType());
  } catch (const Exception&) {
    logger.Warn("Failed to init mask", std::current_exception());
  }
  co_return co_await RunInBackground([markup] { return std::make_shared<const FileMaskInfo>(markup); });
}

Task<QImage> FileMaskInfo::FillShapeAsync(Framework::Shape shape, std::shared_ptr<ImageInfo> image, int maxSize) {
  QImage picture;
  try {
    if (image) picture = co_await image->GetSoftwareBitmapAsync(maxSize);
  } catch (const Exception&) {
    logger.Warn("failed to fill shape with image", std::current_exception());
    shape.Fill = Qt::black;
  }
  co_return co_await RunInBackground([shape, picture, maxSize] { return Paint(shape, picture, maxSize); });
}

}  // namespace Ivra::Core
