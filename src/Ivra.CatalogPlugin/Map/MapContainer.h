#pragma once
#include <set>

#include "Ivra.CatalogPlugin/Map/MapViewModel.h"
#include "Ivra.CatalogPlugin/Map/TileService.h"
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
  Q_PROPERTY(bool hasFailed MEMBER _hasFailed NOTIFY hasFailedChanged)
  /// All that it can show now is there.
  Q_PROPERTY(bool isReady READ isReady NOTIFY isReadyChanged)

 public:
  explicit MapContainer(QQuickItem* parent = nullptr);
  ~MapContainer() override;

  MapViewModel* ViewModel() const { return _viewModel; }
  void SetViewModel(MapViewModel* viewModel);

  Task<> SharpenAsync() override;

 Q_SIGNALS:
  void viewModelChanged();
  void hasFailedChanged();
  void isReadyChanged();

 private:
  class Ground;
  struct Fetching {
    std::stop_source Stop;
  };

  QString attribution() const { return _tiles ? _tiles->Attribution() : QString(); }
  bool isReady() const { return _isPlanned && _waiting.empty() && _fetching.empty(); }

  // Tiles.
  void follow();
  double density() const;
  std::vector<TileId> tilesInView(double density) const;
  void planTiles();
  void fetchNext();
  Task<> fetchAsync(TileId tile, std::stop_token token);
  void retryLater();
  void setFailed(bool hasFailed);

  // Fingers.
  void touchEvent(QTouchEvent* event) override;
  void touchUngrabEvent() override { letGo(); }
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseUngrabEvent() override { letGo(); }
  void wheelEvent(QWheelEvent* event) override;
  void press(int finger, QPointF position, ulong time);
  void move(const std::map<int, QPointF>& moved, ulong time);
  void release(int finger, ulong time);
  void letGo();
  void tap(QPointF position);

  void place(MapPin& pin) const;
  void updatePolish() override;
  QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;
  void geometryChange(const QRectF& geometry, const QRectF& previous) override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;

  QPointer<MapViewModel> _viewModel;
  std::shared_ptr<TileService> _tiles;

  std::vector<TileId> _wanted;  // The middle first.
  std::deque<TileId> _waiting;  // Of these, those to be fetched.
  std::map<TileId, Fetching> _fetching;
  std::set<TileId> _refused;
  std::set<TileId> _failed;         // Until the next try.
  std::map<TileId, QImage> _shown;  // All that are drawn, with coarser ones where some are missing.
  double _plannedDensity = 0;
  bool _isPlanned = false;
  bool _hasFailed = false;
  Timer _retry;
  Timer _rest;

  struct Sample {
    ulong Time;
    QPointF Middle;
  };
  std::map<int, QPointF> _fingers;
  std::deque<Sample> _samples;  // Of a drag's last moments.
  QPointF _pressed;
  bool _isTap = false;
};

}  // namespace Ivra::CatalogPlugin
