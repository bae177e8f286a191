#pragma once
#include <QImageReader>

namespace Ivra::Framework {

/// How a picture must be turned once it is decoded, by its EXIF orientation. Ask before the reader has read from its
/// device.
QImageIOHandler::Transformations ReadOrientation(QImageReader& reader);

QImage Turned(QImage image, QImageIOHandler::Transformations turn);

}  // namespace Ivra::Framework
