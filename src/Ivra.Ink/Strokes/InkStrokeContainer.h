#pragma once
#include <map>

#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Ink/Strokes/InkStroke.h"
#include "Ivra.Ink/Strokes/Internal/StrokeIndex.h"

namespace Ivra::Ink {

/// The strokes of one page, the later above the earlier. What concerns a place costs only what lies there.
class InkStrokeContainer {
 public:
  explicit InkStrokeContainer(std::span<const InkStroke> strokes = {});

  /// Both are raised for each stroke, after the change.
  Event<InkStroke> StrokeAdded, StrokeRemoved;

  bool IsEmpty() const { return _strokes.empty(); }
  const std::map<StrokeId, InkStroke>& ById() const { return _strokes; }
  /// Grows with every change.
  quint64 Revision() const { return _revision; }

  /// A snapshot, in their order.
  std::vector<InkStroke> GetStrokes() const;
  /// The same, of those whose bounds meet the area.
  std::vector<InkStroke> GetStrokes(const QRectF& area) const;

  StrokeId AddStroke(const InkStroke& stroke);
  /// Whether it was still there.
  bool Remove(StrokeId id);
  /// Removes every stroke that the segment meets. Whether there was any.
  bool EraseAlong(const QLineF& segment);
  void Clear();

 private:
  std::map<StrokeId, InkStroke> _strokes;
  StrokeIndex _index;
  quint64 _revision = 0;
};

}  // namespace Ivra::Ink
