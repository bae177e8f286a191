/*
 * Gives a panorama's hotspot its picture, size, commands and place in the view. The commands hand
 * their work back to the `PanoramaViewModel`, which has to outlive the hotspot. `PlaceFor` turns
 * the hotspot's two angles into a direction and projects that through the camera, so it has to be
 * called again when the camera or the view changes.
 */
#include "Ivra.HelixPlugin3D/Panoramas/HotspotViewModel.h"

#include <cmath>

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.HelixPlugin3D/Cameras/LookAround.h"
#include "Ivra.HelixPlugin3D/Panoramas/PanoramaViewModel.h"

namespace Ivra::HelixPlugin3D {
namespace {

/// From the eye, for angles in degrees: to the right of what lies ahead, and down.
QVector3D directionOf(double ath, double atv) {
  // Angles (0, 0) give (0, 1, 0), straight ahead; (90, 0) gives (1, 0, 0), to the right; (0, 90)
  // gives (0, 0, -1), down.
  const double aside = qDegreesToRadians(ath), down = qDegreesToRadians(atv);
  return QVector3D(float(std::cos(down) * std::sin(aside)), float(std::cos(down) * std::cos(aside)),
                   float(-std::sin(down)));
}

}  // namespace

HotspotViewModel::HotspotViewModel(PanoramaViewModel& panorama, KvHotspot model,
                                   const std::shared_ptr<ImageInfo>& picture)
    : _panorama(panorama),
      _model(std::move(model)),
      _picture(Core::GetImageSource(_model.Visual ? _model.Visual : picture)) {}

/// One that has no title, but something to say, says that.
bool HotspotViewModel::leadsOn() const {
  return !_model.TargetSceneName.isEmpty() && (!Title().isEmpty() || Description().isEmpty());
}

RelayCommand* HotspotViewModel::ChangeSceneCommand() {
  return GetCheckCommand(
      "Scene.Navigate", [this] { _panorama.ChangeScene(_model.TargetSceneName); },
      {.CanExecute = [this] { return leadsOn(); }, .Details = [this] { return _panorama.Details(); }});
}

RelayCommand* HotspotViewModel::OpenItemCommand() {
  // The item is held weakly and may be gone by the time of the click, so each use locks it anew.
  return GetCheckCommand<QQuickItem*>(
      "Hotspot.Show", [this](QQuickItem* button) { _panorama.OpenItem(_model.TargetItem.lock(), button); },
      {.CanExecute = [this](QQuickItem*) { return !_model.TargetItem.expired(); },
       .Details =
           [this](QQuickItem*) {
             UIActionDetails details = _panorama.Details();
             if (const auto item = _model.TargetItem.lock()) details.ShownItem = Core::DetailsOf(*item).Item;
             return details;
           }});
}

QSizeF HotspotViewModel::Size() const {
  constexpr double smallest = 16, largest = 400;
  const auto length = [&](double wanted) {
    const double scaled = wanted * _model.Model.Scale;
    // A width of 100 at a scale of 0.1 gives 10 and is raised to 16. What isn't finite becomes 40,
    // as clamping wouldn't remove a NaN.
    return std::isfinite(scaled) ? std::clamp(scaled, smallest, largest) : 40;
  };
  return {length(_model.Model.Width), length(_model.Model.Height)};
}

void HotspotViewModel::PlaceFor(const PerspectiveCamera& camera, QSizeF view) {
  const auto place = Project(directionOf(_model.Model.Ath, _model.Model.Atv), camera, view);
  // Set before the hotspot becomes visible, so it doesn't show up at its old place. Out of view,
  // the last place stays.
  if (place) SetPlace(*place);
  SetIsVisible(place.has_value());
}

}  // namespace Ivra::HelixPlugin3D
