#pragma once
#include <QImage>

namespace Ivra::Testing {

/// What a phone's camera would read off the picture; empty if it shows no QR code.
QString ReadQrCode(const QImage& picture);

}  // namespace Ivra::Testing
