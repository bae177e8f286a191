#pragma once
#include <optional>

#include "Ivra.Ink/Strokes/InkStroke.h"

namespace Ivra::Ink {

/// A stroke that comes from outside, such as a presenter's telephone, and takes shape only in a view.
class IStrokeDescription {
 public:
  virtual ~IStrokeDescription() = default;

  /// In the pixels of a drawing area of that size.
  virtual std::vector<InkPoint> GetInkPoints(QSizeF area) const = 0;
  /// Without any, the view's own are used.
  virtual std::optional<InkDrawingAttributes> DrawingAttributes() const = 0;
};

using StrokeDescriptions = std::vector<std::shared_ptr<const IStrokeDescription>>;

struct StrokeDataChangeEventArgs {
  StrokeDescriptions NewStrokes;
  StrokeDescriptions OldStrokes;
};

}  // namespace Ivra::Ink
