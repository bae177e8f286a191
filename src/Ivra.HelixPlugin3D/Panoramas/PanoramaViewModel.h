#pragma once
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Services/Analytics/UIAction.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"
#include "Ivra.HelixPlugin3D/Navigation/SceneNavigation.h"
#include "Ivra.HelixPlugin3D/Panoramas/Film/PanoramaFilm.h"
#include "Ivra.HelixPlugin3D/Panoramas/HotspotViewModel.h"
#include "Ivra.HelixPlugin3D/Scenes/Scene.h"
#include "Ivra.Sdk/Items/IMediaView.h"
#include "Ivra.Sdk/Items/IOngoing.h"

namespace Ivra::HelixPlugin3D {

class PanoramaExtension;

/// Shows one scene of a panorama at a time, and leads from one to the next. The instance keeps which one, as its page,
/// and where the camera looks. A panorama that is a film has no scenes.
class PanoramaViewModel : public Ivra::Common::ItemViewModelBase, public Sdk::IMediaView, public Sdk::IOngoing {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  /// Null unless the panorama is a film.
  IVRA_READONLY_PROPERTY(Ivra::HelixPlugin3D::PanoramaFilm*, Film, film)
  /// Null only for a film that is drawn into a picture.
  IVRA_READONLY_PROPERTY(Ivra::HelixPlugin3D::SceneNavigation*, Navigation, navigation)
  IVRA_READONLY_PROPERTY(Ivra::HelixPlugin3D::Scene, Scene, scene)
  /// Until the first scene is seen, or it is known that it has no picture.
  IVRA_READONLY_PROPERTY(bool, IsLoadingScene, isLoadingScene, true)
  /// While one scene gives way to the next.
  IVRA_READONLY_PROPERTY(bool, IsSceneHidden, isSceneHidden, false)
  /// Why the scene has no picture, in the user's words; empty while it has one. Its hotspots are there all the same.
  IVRA_READONLY_PROPERTY(QString, Failure, failure)
  /// Says for a moment that another scene could not be shown.
  IVRA_READONLY_PROPERTY(QString, Message, message)
  IVRA_LIST(hotspots)
  /// The one whose description is open; null for none.
  IVRA_READONLY_PROPERTY(Ivra::HelixPlugin3D::HotspotViewModel*, SelectedHotspot, selectedHotspot)
  /// In the item's own pixels.
  IVRA_PROPERTY(QSizeF, ViewSize, viewSize)

 public:
  // Called by the view.
  Q_INVOKABLE void Tap(Ivra::HelixPlugin3D::HotspotViewModel* hotspot, QQuickItem* button);
  Q_INVOKABLE void CloseDescription() { SetSelectedHotspot(nullptr); }
  Q_INVOKABLE void TreatAsHotspots(QQuickItem* element);
  /// The picture of that scene has just replaced the one before.
  void OnShown(const HelixPlugin3D::Scene& shown);
  /// Reads the scene's pictures again if a view of that size, in pixels, shows more of them, or far less.
  Task<> SharpenAsync(QSize view);

  /// An unknown scene changes nothing. The latest call wins.
  void ChangeScene(const QString& name);
  void OpenItem(const std::shared_ptr<Core::Item>& item, QQuickItem* from);
  UIActionDetails Details() const;

  bool IsPlaying() const override { return Film() && Film()->IsPlaying(); }
  bool HasFailed() const override { return Film() && Film()->HasFailed(); }
  Milliseconds LoopLength() const override { return Film()->Control()->LoopLength(); }
  void Pause() override {
    if (Film()) Film()->Control()->Playback().Pause();
  }
  void DisableAnnotation() override {}
  void StoreRun() override {
    if (Film()) Film()->Control()->StoreRun();
  }

 private:
  /// A scene with all that it names. Without content, it has no picture, or `Failure` says why that cannot be read.
  struct LoadedScene {
    KvScene Model;
    std::shared_ptr<const SceneContent> Content;
    std::exception_ptr Failure;
    double FocalLength = 0;
  };

  void OnInitialize() override;
  void OnCleanup() override;
  void showFilm();
  const KvScene* sceneOfPage(const QString& id) const;
  void followPage();
  Task<> showFirstAsync(std::stop_token run);
  Task<> changeSceneAsync(KvScene scene, std::stop_token run);
  Task<LoadedScene> loadAsync(KvScene scene, std::stop_token run) const;
  void show(LoadedScene loaded);
  void turnToPageOf(const KvScene& scene);
  Task<> reloadAsync(double focalLength, std::stop_token run);

  void readCamera();
  void lookAround(QPointF step, bool isInertial);
  void placeHotspots(const PerspectiveCamera& camera);

  std::shared_ptr<PanoramaExtension> _extension;
  ViewModelList<HotspotViewModel> _hotspots;
  KvScene _current;
  QSizeF _viewPixels;       // On the screen; empty until it is known.
  double _focalLength = 0;  // For which the scene's pictures were read.
  LatestRun _changing, _sharpening;
  struct {
    double FocalLength = 0;
    std::optional<Task<>> Run;
  } _reloading;
  Timer _messageTime;
};

}  // namespace Ivra::HelixPlugin3D
