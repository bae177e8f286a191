/*
 * Decides where the map looks and which pins it has. Gestures, glides and flights all end in
 * `moveTo`, which bounds the camera, starts new clusters when the whole zoom level changes, and
 * refreshes the pins. Clusters are built in the background and swapped in afterwards, and pins are
 * then handed to those near the view. Flights and glides share the timer `_motion`, so one
 * replaces the other. Results that come before the view has a size wait for `SetSize`.
 */
#include "Ivra.CatalogPlugin/Map/MapViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"

namespace Ivra::CatalogPlugin {
namespace {

constexpr double deepestLevel = 20;
constexpr double usualLevel = 14;
constexpr double margin = 120;  // Around results that are shown together, so that their titles fit.
constexpr QSizeF titleRoom{112, 34};
constexpr Milliseconds frame = 16ms;
constexpr Milliseconds flight = 700ms;

MapCamera bounded(MapCamera camera, QSizeF size) {
  // The level at which the world just fills the longer side: for 1024 by 512 pixels it is log2(4)
  // = 2, and the camera can't go further out. The inner limit of 1 keeps the logarithm from zero.
  const double whole = std::log2(std::max(1.0, std::max(size.width(), size.height())) / 256);
  camera.ZoomLevel = std::clamp(camera.ZoomLevel, std::max(0.0, whole), deepestLevel);
  const double world = WorldSize(camera.ZoomLevel);
  const auto keep = [&](double middle, double length) {
    // Half the view as a share of the world. Where the world is 1024 pixels wide, a height of 512
    // gives 0.25, so the centre stays between 0.25 and 0.75. The limit of 0.5 keeps the bounds of
    // the clamp in order.
    const double half = std::min(0.5, length / 2 / world);
    return std::clamp(middle, half, 1 - half);
  };
  camera.Center = {keep(camera.Center.x(), size.width()), keep(camera.Center.y(), size.height())};
  return camera;
}

QRectF boundsOf(const std::vector<GeoPointItem>& items) {
  // Starts inside out, so that the first place sets both corners. It needs at least one item; an
  // empty list would give a width of -1.
  QPointF least{1, 1}, most{0, 0};
  for (const auto& [product, position] : items) {
    const QPointF place = ToMap(position);
    least = {std::min(least.x(), place.x()), std::min(least.y(), place.y())};
    most = {std::max(most.x(), place.x()), std::max(most.y(), place.y())};
  }
  return {least, most};
}

/// What isn't said is as usual. A style of its own begins at the scale of 1.
MapElementStyle readStyle(const Json& style, const MapElementStyle& usual) {
  if (!style.AsObject()) return usual;
  const double scale = TryFromJson<double>(style["scale"]).value_or(1);
  // A clamp lets NaN through, hence the test for finite numbers: 5 becomes 3, but infinity becomes
  // 1.
  return {.FillColor = TryFromJson<QColor>(style["fillColor"]).value_or(usual.FillColor),
          .Scale = std::isfinite(scale) ? std::clamp(scale, 0.5, 3.0) : 1};
}

}  // namespace

MapViewModel::MapViewModel(const Display& display, const Framework::Theme& theme, bool isRenderOnly)
    : _display(display),
      _pinStyle(readStyle(display.MapElementsStyle, {.FillColor = theme.LightAccentColor})),
      _clusterStyle(readStyle(display.ClusterElementsStyle, {.FillColor = theme.BaseColor, .Scale = 1.3})),
      _isRenderOnly(isRenderOnly) {}

void MapViewModel::Cleanup() {
  _motion.Stop();
  // A build that ends after this finds its token stopped and adds no pins to the cleared list.
  _building.Stop();
  _pins.Clear();
}

// Where it looks

void MapViewModel::SetSize(QSizeF size) {
  _size = size;
  if (size.isEmpty()) return;
  // Until the camera has been placed once, a new size sends it to the results. Later sizes only
  // bound it again, so the user's view is kept.
  if (!_isPlaced) return goToResults();
  moveTo(Camera());
}

void MapViewModel::moveTo(MapCamera camera) {
  SetCamera(bounded(camera, _size));
  // From 14.1 to 14.9 the clusters stay; from 13.9 to 14.1 they are built anew. The initial -1
  // makes the first move build them.
  if (std::floor(Camera().ZoomLevel) != std::floor(_clusteredLevel)) rebuild();
  showPins();
}

void MapViewModel::stop() {
  _motion.Stop();
  SetIsFlying(false);
}

void MapViewModel::Pan(QPointF step) {
  stop();
  Touched.Raise();
  // The centre goes against the finger, so the ground follows it.
  moveTo({Camera().Center - step / WorldSize(Camera().ZoomLevel), Camera().ZoomLevel});
}

void MapViewModel::Zoom(double levels, QPointF around) {
  stop();
  Touched.Raise();
  const QPointF away = around - QPointF(_size.width(), _size.height()) / 2;
  const double before = Camera().ZoomLevel;
  // The level is bounded before the shift is worked out. At the limit both levels are then equal
  // and the shift is zero; otherwise the map would slide sideways.
  const double after = bounded({Camera().Center, before + levels}, _size).ZoomLevel;
  // Keeps the place under `around` still. For a point 100 pixels right of the middle and a world
  // that grows from 1000 to 2000 pixels, the centre moves by 0.1 - 0.05 = 0.05, and the point is
  // again 100 pixels from it.
  moveTo({Camera().Center + away / WorldSize(before) - away / WorldSize(after), after});
}

void MapViewModel::Glide(QPointF speed) {
  constexpr double friction = 0.92, slowest = 30, fastest = 3000;  // Events that come in one go seem faster.
  auto left =
      std::make_shared<QPointF>(speed * std::min(1.0, fastest / std::max(1.0, std::hypot(speed.x(), speed.y()))));
  // The speed shrinks by 8 percent at each tick, so even the fastest glide falls below 30 after 56
  // ticks, about 0.9 seconds.
  _motion.StartRepeating(frame, [this, left] {
    *left *= friction;
    const QPointF step = *left * frame.count() / 1000.0;
    moveTo({Camera().Center - step / WorldSize(Camera().ZoomLevel), Camera().ZoomLevel});
    if (std::hypot(left->x(), left->y()) < slowest) _motion.Stop();  // Last, as it ends this function too.
  });
}

double MapViewModel::targetZoomLevel() const {
  // A height of 400 gives level 14 and one of 300 about 12.1; from about 522 on it stays at 16.
  return _size.isEmpty() ? usualLevel : std::min(16.0, std::sqrt(_size.height() / 400) * usualLevel);
}

void MapViewModel::goTo(const GeoPoint& point, double zoomLevel, std::function<void()> onArrival) {
  flyTo({ToMap(point), zoomLevel}, std::move(onArrival));
}

void MapViewModel::goTo(const std::vector<GeoPointItem>& items, std::function<void()> onArrival) {
  const QRectF bounds = boundsOf(items);
  const auto levelFor = [](double length, double side) {
    // The margin takes at most a quarter of each side, so half is left: 300 pixels leave 150, and
    // 1000 leave 760.
    const double room = side - 2 * std::min(margin, side / 4);
    // Bounds 0.01 wide in 760 pixels give log2(760 / 256 / 0.01), about 8.2. The least length
    // prevents a division by zero when all items share a place; the cap of 18 decides then.
    return std::log2(room / 256 / std::max(length, 1e-9));
  };
  const double level =
      std::min({levelFor(bounds.width(), _size.width()), levelFor(bounds.height(), _size.height()), usualLevel + 4});
  flyTo({bounds.center(), level}, std::move(onArrival));
}

/// Rises on its way where the goal lies out of sight.
void MapViewModel::flyTo(const MapCamera& target, std::function<void()> onArrival) {
  const MapCamera from = Camera(), to = bounded(target, _size);
  // Builds anew even where the level stayed, since the items or the focus may have changed. The
  // callback comes last and finds the camera at its goal.
  const auto arrive = [this, to, onArrival = std::move(onArrival)] {
    stop();
    moveTo(to);
    rebuild();
    if (onArrival) onArrival();
  };
  if (!_isPlaced || _isRenderOnly || from == to) {
    _isPlaced = !_size.isEmpty();
    return arrive();
  }

  const QPointF way = to.Center - from.Center;
  // The level at which the way takes up two thirds of the width. `top` is never deeper than either
  // end, so a short way needs no rise.
  const double widest = std::log2(_size.width() / 256 / std::max(1e-9, 1.5 * std::hypot(way.x(), way.y())));
  const double top = std::min({widest, from.ZoomLevel, to.ZoomLevel});
  // Progress follows the clock, not the number of ticks, so late ticks don't make the flight
  // longer.
  const Milliseconds start = Clock::Current().Elapsed();
  SetIsFlying(true);
  _motion.StartRepeating(frame, [=, this] {
    const double time = static_cast<double>((Clock::Current().Elapsed() - start).count()) / flight.count();
    if (time >= 1) {
      const auto last = arrive;  // `stop` ends this function.
      return last();
    }
    // `share` starts and ends gently, and `rise` is 0 at both ends and 1 halfway. Between two
    // places at level 14 with a `top` of 8, the middle of the flight is at level 8.
    const double share = time * time * (3 - 2 * time), rise = 4 * share * (1 - share);
    const double straight = from.ZoomLevel + (to.ZoomLevel - from.ZoomLevel) * share;
    moveTo({from.Center + way * share, straight - (std::min(from.ZoomLevel, to.ZoomLevel) - top) * rise});
  });
}

// What it shows

void MapViewModel::ShowResults(std::shared_ptr<const Catalog> catalog, Items items, bool hasResults) {
  if (_catalog == catalog && _hasResults == hasResults && *_items == items) return;
  _catalog = std::move(catalog);
  // A new list instead of a change to the old one, which a build in the background may still be
  // reading.
  _items = std::make_shared<Items>(std::move(items));
  _hasResults = hasResults;
  focusOn({});
  goToResults();
}

void MapViewModel::goToResults() {
  if (_size.isEmpty()) return;
  stop();
  if (_items->size() == 1) {
    focusOn(_items->front().Position);
    return goTo(_items->front().Position, targetZoomLevel());
  }
  if (!_items->empty()) return goTo(*_items);
  // There are results, but none with a place.
  if (_hasResults && _display.DefaultLat && _display.DefaultLong)
    return goTo({*_display.DefaultLat, *_display.DefaultLong}, _display.DefaultZoomLevel.value_or(5));
  // The camera stays, but the pins of former results have to go.
  rebuild();
}

void MapViewModel::focusOn(std::optional<GeoPoint> point) {
  _focus = point;
  if (point) SetFocusPlace(ToMap(*point));
  // With a single result there is no wider view to return to.
  SetIsUnfocusEnabled(point && _items->size() > 1);
}

void MapViewModel::Unfocus() {
  focusOn({});
  goToResults();
}

void MapViewModel::Select(MapPinViewModel* pin) {
  Touched.Raise();
  // A pin has -1 while it stands for no cluster of the present list.
  if (!pin || pin->_element < 0) return;
  // A copy, because the flight can replace `_clusters` before `open` runs.
  const GeoPointCluster cluster = _clusters[pin->_element];
  // More than three levels out: in a view 400 high, anything below level 11.
  const bool isFar = Camera().ZoomLevel < targetZoomLevel() - 3;
  focusOn(cluster.Position);
  const auto open = [this, cluster] {
    ProductList products;
    for (const GeoPointItem& item : cluster.Items) products.push_back(item.Product);
    Opened.Raise(products);
  };
  if (!isFar) return open();
  // Items at several places are only brought into view here; `Opened` is not raised, and a further
  // touch is needed.
  if (!cluster.HasUniqueGeoposition()) return goTo(cluster.Items);
  goTo(cluster.Items.front().Position, targetZoomLevel(), open);
}

void MapViewModel::rebuild() {
  // Noted before the build ends, so that moves within the same level don't start it over and over.
  _clusteredLevel = Camera().ZoomLevel;
  Safe::Forget("buildMapClusters", rebuildAsync(_building.Restart()));
}

Task<> MapViewModel::rebuildAsync(std::stop_token run) {
  // The task works on its own copies and shared pointers and not on members, which may change
  // meanwhile. It holds the catalogue too, since the items point to its products.
  auto clusters = co_await RunInBackground([catalog = _catalog, items = _items, config = _display.Clusters,
                                            level = Camera().ZoomLevel, hasFocus = _focus.has_value()] {
    auto built = BuildMapClusters(*items, config, level, hasFocus);
    std::vector<QPointF> places;
    for (const GeoPointCluster& cluster : built) places.push_back(ToMap(cluster.Position));
    return std::pair(std::move(built), std::move(places));
  });
  // A newer build or `Cleanup` has come in between, so the members are left alone.
  if (run.stop_requested()) co_return;
  std::tie(_clusters, _places) = std::move(clusters);
  // The pins' numbers belong to the former list and must be void before `showPins` looks them up
  // in the new one.
  for (const auto& pin : _pins.Snapshot()) pin->_element = -1;
  // An empty area contains no view, so `showPins` can't return early.
  _pinned = {};
  showPins();
}

/// Only what is in view has pins, with some room around it so that a drag needs no new ones at each step.
void MapViewModel::showPins() {
  const QSizeF view = _size / WorldSize(Camera().ZoomLevel);
  QRectF inView({}, view);
  inView.moveCenter(Camera().Center);
  if (_pinned.contains(inView)) return;
  const QSizeF room = view / 3;
  // A third of the view is added on each side, so a drag of up to that length keeps the same pins.
  _pinned = inView.adjusted(-room.width(), -room.height(), room.width(), room.height());

  std::vector<int> missing;
  std::vector<std::shared_ptr<MapPinViewModel>> free;
  QSet<int> shown;
  // Pins that still stand for a cluster in the area are left untouched; the others are free to
  // take on a missing one.
  for (const auto& pin : _pins.Snapshot())
    if (pin->_element >= 0 && _pinned.contains(_places[pin->_element]))
      shown.insert(pin->_element);
    else
      free.push_back(pin);
  for (int i = 0; i < std::ssize(_places); ++i)
    if (_pinned.contains(_places[i]) && !shown.contains(i)) missing.push_back(i);

  for (const int element : missing) {
    std::shared_ptr<MapPinViewModel> pin;
    if (free.empty()) {
      pin = MakeShared<MapPinViewModel>();
    } else {
      pin = free.back();
      free.pop_back();
    }
    const GeoPointCluster& cluster = _clusters[element];
    // After a rebuild the pins in the list have -1 as well, so the number alone doesn't tell a new
    // pin from a listed one.
    const bool isNew = pin->_element < 0 && _pins.IndexOf(pin.get()) < 0;
    pin->_element = element;
    pin->SetPlace(_places[element]);
    pin->SetIsCluster(cluster.IsCluster);
    pin->SetCount(static_cast<int>(cluster.Items.size()));
    pin->SetTitle(cluster.Title());
    if (isNew) _pins.Add(pin);
  }
  for (const auto& pin : free) _pins.Remove(pin.get());
  makeRoomForTitles();
}

void MapViewModel::makeRoomForTitles() {
  const double world = WorldSize(Camera().ZoomLevel);
  const auto pins = _pins.Snapshot();
  for (const auto& pin : pins) {
    pin->SetHasRoom(std::ranges::none_of(pins, [&](const auto& other) {
      const QPointF away = (other->Place() - pin->Place()) * world;
      // Of two titles that touch, the one with the higher number gives way, so that they don't
      // both vanish.
      const bool isFirst = other->_element < pin->_element;
      // Another pin is in the way when it stands less than 56 pixels to the side and less than 70
      // below, where this pin's title would be.
      const bool isPinInTitle =
          std::abs(away.x()) < titleRoom.width() / 2 && away.y() > 0 && away.y() < titleRoom.height() + 36;
      const bool areTitlesTouching = std::abs(away.x()) < titleRoom.width() && std::abs(away.y()) < titleRoom.height();
      return other != pin && (isPinInTitle || (isFirst && other->HasRoom() && areTitlesTouching));
    }));
  }
}

}  // namespace Ivra::CatalogPlugin
