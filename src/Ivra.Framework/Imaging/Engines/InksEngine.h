#pragma once
#include <QByteArray>
#include <QImage>

namespace Ivra::Framework {

/// Reads photos whose colours are printing inks (CMYK). The module `InksEngine` has it, and knows nothing else of ours.
class IInksEngine {
 public:
  /// In the screen's colours: by the photo's own profile, or else by a usual one of offset printing. The sides are
  /// divided by `shrinking`, which is 1, 2, 4 or 8. Null where it can't be read.
  virtual QImage ReadJpeg(const QByteArray& jpeg, int shrinking) const = 0;

 protected:
  ~IInksEngine() = default;
};

}  // namespace Ivra::Framework
