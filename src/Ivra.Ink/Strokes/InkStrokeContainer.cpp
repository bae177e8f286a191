/*
 * Keeps the strokes in a map by id and their bounds in a grid index, which must always agree.
 * Every change therefore goes through `AddStroke` or `Remove`, which update map, index and
 * revision before they raise their event. Searches by place ask the index first and then fetch the
 * strokes by id.
 */
#include "Ivra.Ink/Strokes/InkStrokeContainer.h"

#include <algorithm>

namespace Ivra::Ink {

InkStrokeContainer::InkStrokeContainer(std::span<const InkStroke> strokes) {
  for (const InkStroke& stroke : strokes) AddStroke(stroke);
}

std::vector<InkStroke> InkStrokeContainer::GetStrokes() const {
  std::vector<InkStroke> strokes;
  strokes.reserve(_strokes.size());
  for (const auto& [id, stroke] : _strokes) strokes.push_back(stroke);
  return strokes;
}

std::vector<InkStroke> InkStrokeContainer::GetStrokes(const QRectF& area) const {
  std::vector<StrokeId> ids = _index.Near(area);
  // The index gives no order; ascending ids restore the one in which the strokes lie above each
  // other.
  std::ranges::sort(ids);
  std::vector<InkStroke> strokes;
  strokes.reserve(ids.size());
  for (const StrokeId id : ids) strokes.push_back(_strokes.at(id));
  return strokes;
}

StrokeId InkStrokeContainer::AddStroke(const InkStroke& stroke) {
  // The revision also supplies the ids, so none is used twice: after two additions (1, 2) and a
  // removal (3), the next stroke gets 4.
  const StrokeId id = ++_revision;
  _strokes.emplace_hint(_strokes.end(), id, stroke);
  _index.Insert(id, stroke.BoundingRect());
  StrokeAdded.Raise(stroke);
  return id;
}

bool InkStrokeContainer::Remove(StrokeId id) {
  // The extracted node keeps the stroke alive for the index and the event.
  const auto removed = _strokes.extract(id);
  if (!removed) return false;
  ++_revision;
  _index.Remove(id, removed.mapped().BoundingRect());
  StrokeRemoved.Raise(removed.mapped());
  return true;
}

bool InkStrokeContainer::EraseAlong(const QLineF& segment) {
  // The bounds include the line's width, so the segment needs no margin here.
  std::vector<StrokeId> ids = _index.Near(QRectF(segment.p1(), segment.p2()).normalized());
  std::erase_if(ids, [&](StrokeId id) { return !_strokes.at(id).IsCrossedBy(segment); });
  for (const StrokeId id : ids) Remove(id);
  return !ids.empty();
}

void InkStrokeContainer::Clear() {
  while (!_strokes.empty()) Remove(_strokes.begin()->first);
}

}  // namespace Ivra::Ink
