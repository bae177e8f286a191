#pragma once
#include <QSizeF>

#include "Ivra.CatalogPlugin/Map/MapClusters.h"
#include "Ivra.CatalogPlugin/Map/MapPinViewModel.h"
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::CatalogPlugin {

/// The part of the world that a map shows.
struct MapCamera {
  Q_GADGET
  QML_ANONYMOUS

 public:
  QPointF Center{0.5, 0.5};
  double ZoomLevel = 1;
  bool operator==(const MapCamera&) const = default;
};

/// How pins, or clusters, look.
struct MapElementStyle {
  Q_GADGET
  QML_ANONYMOUS
  Q_PROPERTY(QColor fillColor MEMBER FillColor CONSTANT)
  Q_PROPERTY(double scale MEMBER Scale CONSTANT)

 public:
  QColor FillColor;
  double Scale = 1;
};

/// The results of a catalogue on a map: where that looks, which pins it has, and what a touch of one does.
class MapViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(Ivra::CatalogPlugin::MapCamera, Camera, camera)
  /// It flies by itself. What it passes needs no sharp tiles.
  IVRA_READONLY_PROPERTY(bool, IsFlying, isFlying, false)
  /// It takes drags, pinches and the wheel, which otherwise move the item.
  IVRA_READONLY_PROPERTY(bool, EnableInteraction, enableInteraction, false)
  /// Where somebody has touched a pin, and so where the list of its results opens.
  IVRA_READONLY_PROPERTY(QPointF, FocusPlace, focusPlace)
  IVRA_READONLY_PROPERTY(bool, IsUnfocusEnabled, isUnfocusEnabled, false)
  IVRA_LIST(pins)
  /// It is only drawn, and waits for no server.
  Q_PROPERTY(bool isRenderOnly READ IsRenderOnly CONSTANT)
  Q_PROPERTY(Ivra::CatalogPlugin::MapElementStyle pinStyle MEMBER _pinStyle CONSTANT)
  Q_PROPERTY(Ivra::CatalogPlugin::MapElementStyle clusterStyle MEMBER _clusterStyle CONSTANT)

 public:
  MapViewModel(const Display& display, const Framework::Theme& theme, bool isRenderOnly);
  void Cleanup() override;

  bool IsRenderOnly() const { return _isRenderOnly; }
  void SetInteraction(bool isEnabled) { SetEnableInteraction(isEnabled); }

  /// Goes where these are, which `catalog` keeps. Where they are those that it shows, it stays as it was left.
  /// `hasResults` tells whether there are any, perhaps without a place.
  void ShowResults(std::shared_ptr<const Catalog> catalog, std::vector<GeoPointItem> items, bool hasResults);

  // Called by the view. Lengths are in its pixels.
  void SetSize(QSizeF size);
  void Pan(QPointF step);
  void Zoom(double levels, QPointF around);
  /// Goes on after a drag that was let go at that speed, in pixels a second.
  void Glide(QPointF speed);
  Q_INVOKABLE void Select(Ivra::CatalogPlugin::MapPinViewModel* pin);
  /// Ends the look at one place, and shows all results again.
  Q_INVOKABLE void Unfocus();

  /// Somebody has chosen these results, and the map has come to them.
  Event<ProductList> Opened;
  /// Somebody uses the map.
  Event<> Touched;

 private:
  using Items = std::vector<GeoPointItem>;

  void goToResults();
  void goTo(const std::vector<GeoPointItem>& items, std::function<void()> onArrival = {});
  void goTo(const GeoPoint& point, double zoomLevel, std::function<void()> onArrival = {});
  void flyTo(const MapCamera& target, std::function<void()> onArrival);
  void moveTo(MapCamera camera);
  void stop();
  void focusOn(std::optional<GeoPoint> point);
  double targetZoomLevel() const;

  void rebuild();
  Task<> rebuildAsync(std::stop_token run);
  void showPins();
  void makeRoomForTitles();

  const Display _display;
  const MapElementStyle _pinStyle;
  const MapElementStyle _clusterStyle;
  const bool _isRenderOnly;
  QSizeF _size;
  std::shared_ptr<const Catalog> _catalog;
  std::shared_ptr<const Items> _items = std::make_shared<Items>();
  bool _hasResults = false;
  bool _isPlaced = false;  // Results came before the view had a size.
  std::optional<GeoPoint> _focus;

  std::vector<GeoPointCluster> _clusters;
  std::vector<QPointF> _places;  // Of the clusters.
  double _clusteredLevel = -1;
  QRectF _pinned;  // The part of the world whose clusters have pins.
  ViewModelList<MapPinViewModel> _pins;
  LatestRun _building;
  Timer _motion;
};

}  // namespace Ivra::CatalogPlugin
