#pragma once
#include <QImage>

#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::Sdk {

/// A view-model whose view cannot be drawn off the screen may also be this, and gives its picture itself.
///
/// Other views are drawn once their pictures are loaded and their root, an `ItemView`, is initialized. Either way they
/// have 15 seconds.
class ICustomRenderExtensionView {
 public:
  virtual ~ICustomRenderExtensionView() = default;

  /// The view's picture, of about `size` pixels and without ink.
  virtual Task<QImage> RenderAsync(QSize size, std::stop_token token) = 0;
};

}  // namespace Ivra::Sdk
