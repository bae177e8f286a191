/*
 * Turns the positions of pressed fingers into motions, and the release of the last one into a tap
 * or a glide. Press() begins a possible tap, Move() ends it once the finger has gone too far and
 * then collects samples, and Release() takes the speed from those samples.
 */
#include "Ivra.CatalogPlugin/Map/Internal/MapFingers.h"

#include <QLineF>
#include <cmath>

namespace Ivra::CatalogPlugin {
namespace {

constexpr double tapSlack = 12;
constexpr ulong glideWindowMs = 80;

}  // namespace

void MapFingers::Press(int finger, QPointF position, ulong time) {
  _isTap = _fingers.empty();
  _pressed = position;
  _fingers[finger] = position;
  _samples = {{time, position}};
}

std::pair<QPointF, double> MapFingers::middleAndSpread() const {
  QPointF middle;
  for (const auto& [finger, position] : _fingers) middle += position / static_cast<double>(_fingers.size());
  double spread = 0;
  for (const auto& [finger, position] : _fingers) spread += QLineF(middle, position).length();
  return {middle, spread};
}

std::optional<MapFingers::Motion> MapFingers::Move(const std::map<int, QPointF>& moved, ulong time) {
  const auto [oldMiddle, oldSpread] = middleAndSpread();
  for (const auto& [finger, position] : moved)
    if (const auto known = _fingers.find(finger); known != _fingers.end()) known->second = position;
  const auto [middle, spread] = middleAndSpread();
  if (_isTap && QLineF(_pressed, middle).length() < tapSlack) {
    // The finger is put back to where it was pressed, so that the first pan includes the slack:
    // with moves to 5, 10 and 15 pixels from there, the third pans by 15.
    for (auto& [finger, position] : _fingers) position = _pressed;
    return std::nullopt;
  }
  _isTap = false;
  _samples.push_back({time, middle});
  while (_samples.front().Time + glideWindowMs < time) _samples.pop_front();
  // Doubling the spread gives log2(2) = 1 level. Tiny spreads are left out, since their ratio
  // would be wild or divide by zero.
  const bool isPinch = _fingers.size() > 1 && oldSpread > 1 && spread > 1;
  return Motion{.Pan = middle - oldMiddle, .Middle = middle, .Levels = isPinch ? std::log2(spread / oldSpread) : 0};
}

MapFingers::Parting MapFingers::Release(int finger, ulong time) {
  if (_fingers.erase(finger) == 0 || !_fingers.empty()) {
    _samples.clear();
    return {};
  }
  if (std::exchange(_isTap, false)) return {.Tap = _pressed, .Glide = {}};
  // A finger that rested for longer than the window before it left doesn't glide.
  if (_samples.size() < 2 || _samples.back().Time + glideWindowMs < time) return {};
  const auto lasted = static_cast<double>(_samples.back().Time - _samples.front().Time);
  if (lasted == 0) return {};
  return {.Tap = {}, .Glide = (_samples.back().Middle - _samples.front().Middle) * 1000 / lasted};
}

void MapFingers::LetGo() { *this = {}; }

}  // namespace Ivra::CatalogPlugin
