/*
 * A board element that shows the tiles around its view model's camera and reports input back to
 * that model. `ShownTiles` is given a plan of what to show and supplies the pictures, while
 * `MapFingers` makes pans, pinches, taps and glides out of single finger events. QML hears of both
 * readiness and failure through the one signal `tilesChanged`.
 */
#pragma once
#include "Ivra.CatalogPlugin/Map/Internal/MapFingers.h"
#include "Ivra.CatalogPlugin/Map/Internal/ShownTiles.h"
#include "Ivra.Framework/UI/Controls/Board/BoardInteractiveElement.h"
#include "Ivra.Framework/UI/Controls/Board/IDrawnForSize.h"

namespace Ivra::CatalogPlugin {

class MapPin;

/// Draws a street map, and lets fingers move it. `MapPin`s in it keep to their places. It has to lie in something that
/// clips.
class MapContainer : public Ivra::Framework::UI::BoardInteractiveElement, public Framework::UI::IDrawnForSize {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Ivra::CatalogPlugin::MapViewModel* viewModel READ ViewModel WRITE SetViewModel NOTIFY viewModelChanged)
  Q_PROPERTY(QString attribution READ attribution CONSTANT)
  /// No tile could be had lately.
  Q_PROPERTY(bool hasFailed READ hasFailed NOTIFY tilesChanged)
  /// All that it can show now is there.
  Q_PROPERTY(bool isReady READ isReady NOTIFY tilesChanged)

 public:
  explicit MapContainer(QQuickItem* parent = nullptr);

  MapViewModel* ViewModel() const { return _viewModel; }
  void SetViewModel(MapViewModel* viewModel);

  Task<> SharpenAsync() override;

 Q_SIGNALS:
  void viewModelChanged();
  void tilesChanged();

 private:
  class Ground;

  QString attribution() const { return _service ? _service->Attribution() : QString(); }
  bool hasFailed() const { return _tiles.HasFailed(); }
  bool isReady() const { return _tiles.IsReady(); }

  void follow();
  double density() const;
  void planTiles();

  // Fingers.
  void touchEvent(QTouchEvent* event) override;
  // Something else has taken the grab and no release will come, so the fingers have to be
  // forgotten here.
  void touchUngrabEvent() override { _fingers.LetGo(); }
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseUngrabEvent() override { _fingers.LetGo(); }
  void wheelEvent(QWheelEvent* event) override;
  void press(int finger, QPointF position, ulong time);
  void move(const std::map<int, QPointF>& moved, ulong time);
  void release(int finger, ulong time);
  void tap(QPointF position);

  void place(MapPin& pin) const;
  void updatePolish() override;
  QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;
  void geometryChange(const QRectF& geometry, const QRectF& previous) override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;

  // Becomes null when the model is destroyed, so it is tested before each use.
  QPointer<MapViewModel> _viewModel;
  // Has to stand before `_tiles`, which is constructed from it.
  const std::shared_ptr<TileService> _service;
  ShownTiles _tiles;
  // Stands after `_tiles`, so it is destroyed first and no change reaches a half-destroyed map.
  Subscription _following;
  // The density of the last plan. A frame that finds another one starts `_rest`, after which tiles
  // are planned again.
  double _plannedDensity = 0;
  Timer _rest;
  MapFingers _fingers;
};

}  // namespace Ivra::CatalogPlugin
