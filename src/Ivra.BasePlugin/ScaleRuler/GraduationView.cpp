#include "Ivra.BasePlugin/ScaleRuler/GraduationView.h"

#include <QLineF>
#include <QPainter>
#include <QQuickWindow>

#include "Ivra.BasePlugin/ScaleRuler/Graduation.h"

namespace Ivra::BasePlugin {
namespace {

constexpr double LongestTexture = 8192;

double zoomOf(const QQuickItem& item) {
  return std::max(1.0, QLineF(item.mapToScene({0, 0}), item.mapToScene({1, 0})).length());
}

}  // namespace

GraduationView::GraduationView(QQuickItem* parent) : QQuickPaintedItem(parent) {
  connect(this, &GraduationView::changed, this, [this] { update(); });
}

void GraduationView::paint(QPainter* painter) {
  const double width = _enlargement * this->width(), height = _enlargement * this->height();
  const Graduation graduation(_rulerSize, width, height);
  painter->scale(1 / _enlargement, 1 / _enlargement);
  painter->setRenderHint(QPainter::Antialiasing);
  for (const auto& [x, length] : graduation.Ticks) painter->fillRect(QRectF(x, 0, 1, length), _color);

  QFont font(_fontFamily);
  font.setPixelSize(std::max(1, static_cast<int>(height / 3)));
  painter->setFont(font);
  painter->setPen(_color);
  for (const auto& [text, x] : graduation.Labels)
    painter->drawText(QRectF(x - height / 8, height / 2, width, height / 2), Qt::AlignLeft | Qt::AlignTop, text);
}

void GraduationView::geometryChange(const QRectF& geometry, const QRectF& previous) {
  QQuickPaintedItem::geometryChange(geometry, previous);
  if (geometry.size() != previous.size()) redraw();
}

/// Twice the pixels, since rulers are turned.
void GraduationView::redraw() {
  const double density = 2 * zoomOf(*this) * (window() ? window()->effectiveDevicePixelRatio() : 1);
  setTextureSize((size() * std::min(density, LongestTexture / std::max(1.0, width()))).toSize());
  update();
}

Task<> GraduationView::SharpenAsync() {
  _enlargement = zoomOf(*this);
  redraw();
  if (window())
    connect(window(), &QQuickWindow::afterAnimating, this, &GraduationView::endEnlargement, Qt::UniqueConnection);
  return CompletedTask();
}

/// What is on the board is only enlarged until its picture is taken.
void GraduationView::endEnlargement() {
  if (zoomOf(*this) > 1.001) return;
  disconnect(window(), &QQuickWindow::afterAnimating, this, nullptr);
  if (std::exchange(_enlargement, 1) > 1) redraw();
}

}  // namespace Ivra::BasePlugin
