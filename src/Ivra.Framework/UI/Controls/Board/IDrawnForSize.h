#pragma once
#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::Framework::UI {

/// An item anywhere in a kind's view that holds pixels drawn for one size, such as a picture, ink or a 3D scene.
/// Thumbnails and exports enlarge the view, and wait for it before they draw.
class IDrawnForSize {
 public:
  virtual ~IDrawnForSize() = default;

  /// Ends when it has as many pixels as its size in the scene asks for now. If that fails, it stays as sharp as it was.
  virtual Task<> SharpenAsync() = 0;
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::IDrawnForSize;
}
