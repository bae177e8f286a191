#include "Ivra.Framework/UI/Controls/Layout/WrapPanel.h"

#include <QQmlInfo>
#include <cmath>

namespace Ivra::Framework::UI {
namespace {

/// Reckoned as if the panel were horizontal.
struct Line {
  std::vector<std::pair<QQuickItem*, qreal>> ChildrenAndLengths;
  qreal Length = 0;
  qreal Thickness = 0;
};

/// A sum that is off by a rounding error still fits.
bool isGreaterThan(double a, double b) {
  return a - b >= (std::abs(a) + std::abs(b) + 10) * std::numeric_limits<double>::epsilon();
}

}  // namespace

WrapPanel::WrapPanel(QQuickItem* parent) : QQuickItem(parent) {
  connect(this, &WrapPanel::changed, this, &QQuickItem::polish);
  for (const auto signal : {&QQuickItem::widthChanged, &QQuickItem::heightChanged})
    connect(this, signal, this, &QQuickItem::polish);
}

void WrapPanel::setItemLength(qreal& stored, qreal length) {
  if (length <= 0 || std::isinf(length)) {
    qmlWarning(this) << "OnItemHeightOrWidthPropertyChanged InvalidValue";
    return;
  }
  stored = length;
  Q_EMIT changed();
}

void WrapPanel::setOrientation(Qt::Orientation orientation) {
  if (orientation != Qt::Horizontal && orientation != Qt::Vertical) {
    qmlWarning(this) << "OnOrientationPropertyChanged InvalidValue";
    return;
  }
  _orientation = orientation;
  Q_EMIT changed();
}

void WrapPanel::itemChange(ItemChange change, const ItemChangeData& data) {
  QQuickItem::itemChange(change, data);
  if (change == ItemChildAddedChange) {
    for (const auto signal : {&QQuickItem::implicitWidthChanged, &QQuickItem::implicitHeightChanged,
                              &QQuickItem::widthChanged, &QQuickItem::heightChanged, &QQuickItem::visibleChanged})
      connect(data.item, signal, this, &QQuickItem::polish);
  }
  if (change == ItemChildRemovedChange) data.item->disconnect(this);
  if (change == ItemChildAddedChange || change == ItemChildRemovedChange) polish();
}

QSizeF WrapPanel::cellOf(const QQuickItem& child) const {
  const auto lengthOf = [this](qreal fixed, qreal implicit, qreal own) {
    const qreal length = !std::isnan(fixed) ? fixed : implicit > 0 ? implicit : own;
    return _useLayoutRounding ? std::nearbyint(length) : length;
  };
  return {lengthOf(_itemWidth, child.implicitWidth(), child.width()),
          lengthOf(_itemHeight, child.implicitHeight(), child.height())};
}

void WrapPanel::place(QQuickItem& child, QPointF position, QSizeF size) const {
  child.setPosition(position);
  if (child.implicitWidth() > 0 || !std::isnan(_itemWidth)) child.setWidth(size.width());
  if (child.implicitHeight() > 0 || !std::isnan(_itemHeight)) child.setHeight(size.height());
}

void WrapPanel::updatePolish() {
  const bool isHorizontal = _orientation == Qt::Horizontal;
  const auto oriented = [isHorizontal](auto value) { return isHorizontal ? value : value.transposed(); };
  const bool isBounded = isHorizontal ? widthValid() : heightValid();
  const qreal room = oriented(size()).width();

  std::vector<Line> lines(1);
  for (QQuickItem* child : childItems()) {
    if (!child->isVisible() || child->inherits("QQuickRepeater")) continue;
    const QSizeF cell = oriented(cellOf(*child));
    if (isBounded && isGreaterThan(lines.back().Length + cell.width(), room)) lines.emplace_back();
    Line& line = lines.back();
    line.ChildrenAndLengths.emplace_back(child, cell.width());
    line.Length += cell.width();
    line.Thickness = std::max(line.Thickness, cell.height());
  }

  QSizeF total(0, 0);
  for (const Line& line : lines) {
    QPointF position(0, total.height());
    for (const auto& [child, length] : line.ChildrenAndLengths) {
      place(*child, oriented(position), oriented(QSizeF(length, line.Thickness)));
      position.rx() += length;
    }
    total = {std::max(total.width(), line.Length), total.height() + line.Thickness};
  }
  setImplicitSize(oriented(total).width(), oriented(total).height());
}

}  // namespace Ivra::Framework::UI
