/*
 * Turns the picture grey and gives the text of the first symbol zbar finds.
 */
#include "Support/Audience/QrCode.h"

#include <zbar.h>

namespace Ivra::Testing {

QString ReadQrCode(const QImage& picture) {
  const QImage grey = picture.convertToFormat(QImage::Format_Grayscale8);
  // Rows are padded to four bytes, so the stride serves as width: 101 pixels give 104.
  zbar::Image image(static_cast<unsigned>(grey.bytesPerLine()), grey.height(), "Y800", grey.constBits(),
                    grey.sizeInBytes());
  zbar::ImageScanner scanner;
  return scanner.scan(image) > 0 ? QString::fromStdString(image.symbol_begin()->get_data()) : QString();
}

}  // namespace Ivra::Testing
