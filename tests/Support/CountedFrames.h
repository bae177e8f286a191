#pragma once
#include <QImage>
#include <atomic>

namespace Ivra::Testing {

/// Frames as a camera sends them. Only these know how many of them still take memory, whoever holds them.
class CountedFrames {
 public:
  static QImage Next(QSize size = {64, 36}) {
    ++alive;
    auto* pixels = new QImage(size, QImage::Format_RGB32);
    pixels->fill(Qt::darkCyan);
    const auto forget = [](void* gone) {
      delete static_cast<QImage*>(gone);
      --alive;
    };
    return QImage(pixels->bits(), size.width(), size.height(), pixels->bytesPerLine(), pixels->format(), forget,
                  pixels);
  }
  static int Alive() { return alive; }

 private:
  static inline std::atomic<int> alive = 0;
};

}  // namespace Ivra::Testing
