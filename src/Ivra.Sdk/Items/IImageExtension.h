#pragma once

namespace Ivra::Sdk {

/// Marks the extension of items whose file is a still picture. A folder of slides takes these, and skips other files.
class IImageExtension {
 public:
  virtual ~IImageExtension() = default;

  /// In the picture's own pixels. 0 until it is prepared.
  virtual int LongerSide() const = 0;
};

}  // namespace Ivra::Sdk
