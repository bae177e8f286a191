#include "Ivra.BasePlugin/Quizz/OneSideViewbox.h"

#include <algorithm>
#include <cmath>

namespace Ivra::BasePlugin {
namespace {

constexpr qreal closeEnough = 1.02;
constexpr qreal smallestFactor = 0.02;

}  // namespace

OneSideViewbox::OneSideViewbox(QQuickItem* parent) : QQuickItem(parent) {
  connect(this, &OneSideViewbox::spacingChanged, this, &OneSideViewbox::search);
  for (const auto signal : {&QQuickItem::widthChanged, &QQuickItem::heightChanged})
    connect(this, signal, this, &OneSideViewbox::search);
}

void OneSideViewbox::search() {
  _factor = 1;
  _fitting = _tooLarge = 0;
  _isSearching = true;
  polish();
}

void OneSideViewbox::itemChange(ItemChange change, const ItemChangeData& data) {
  QQuickItem::itemChange(change, data);
  if (change == ItemChildAddedChange) {
    data.item->setTransformOrigin(TopLeft);
    // While the factor is searched for, children change because their width does.
    connect(data.item, &QQuickItem::heightChanged, this, [this] { _isSearching ? polish() : search(); });
  }
  if (change == ItemChildRemovedChange) data.item->disconnect(this);
  if (change == ItemChildAddedChange || change == ItemChildRemovedChange) search();
}

qreal OneSideViewbox::neededHeight() const {
  qreal needed = 0;
  for (const QQuickItem* child : childItems())
    if (child->height() > 0) needed += child->height() + (needed > 0 ? _spacing : 0);
  return needed * _factor;
}

/// The children get wider as they shrink, so texts need fewer lines: each factor has to be tried. What lies in them is
/// polished before this is called again, and all of that before the next frame.
void OneSideViewbox::updatePolish() {
  if (width() <= 0 || height() <= 0) return;
  const qreal childWidth = width() / _factor;
  const auto hasThatWidth = [&](const QQuickItem* child) { return qFuzzyCompare(child->width(), childWidth); };
  if (!std::ranges::all_of(childItems(), hasThatWidth)) {
    polish();
    for (QQuickItem* child : childItems()) child->setWidth(childWidth);
    return;
  }
  if (_isSearching && !tryFactor()) return polish();
  _isSearching = false;

  qreal y = std::max(0.0, (height() - neededHeight()) / 2);
  for (QQuickItem* child : childItems()) {
    child->setScale(_factor);
    child->setPosition({0, y});
    if (child->height() > 0) y += (child->height() + _spacing) * _factor;
  }
}

/// Whether the current factor is the one. Otherwise it is replaced by a better one.
bool OneSideViewbox::tryFactor() {
  const qreal needed = neededHeight();
  const bool fits = needed <= height() + 0.5;
  if (fits ? _factor >= _tooLarge && _tooLarge > 0 : _factor <= _fitting) {  // Something has changed meanwhile.
    search();
    return false;
  }
  (fits ? _fitting : _tooLarge) = _factor;
  if (_factor < smallestFactor || (fits && (_tooLarge == 0 || _tooLarge < closeEnough * _factor))) return true;
  // If all were texts, the square root would be right. It misses by less and less, but not out of bounds.
  const qreal guess = _factor * std::sqrt(height() / needed);
  const bool isBetween = guess > 1.005 * _fitting && guess < 0.995 * _tooLarge;
  _factor = isBetween ? guess : (_fitting + _tooLarge) / 2;
  return false;
}

}  // namespace Ivra::BasePlugin
