#pragma once
#include "Ivra.Framework/UI/Controls/Pictures/ImageEx.h"
#include "Ivra.HelixPlugin3D/Scenes/Scene.h"

namespace Ivra::HelixPlugin3D {

/// Shows a scene as the picture that the scene thread draws of it, with as many pixels as it has on the screen.
/// It is drawn only when the scene has changed, or when a zoom has come to rest: until then the old picture stretches.
class SceneView : public Ivra::Framework::UI::ImageEx {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Ivra::HelixPlugin3D::Scene scene READ Scene WRITE SetScene NOTIFY sceneChanged)
  /// Whether no picture can be had, for want of OpenGL or memory. The log says why.
  Q_PROPERTY(bool hasFailed READ HasFailed NOTIFY hasFailedChanged)

 public:
  explicit SceneView(QQuickItem* parent = nullptr);
  ~SceneView() override;

  const HelixPlugin3D::Scene& Scene() const { return _scene; }
  void SetScene(const HelixPlugin3D::Scene& scene);
  bool HasFailed() const { return _hasFailed; }

  /// How many pictures all views have shown, for benchmarks and tests.
  static int DrawnFrames() { return drawnFrames; }

  Task<> SharpenAsync() override;

 protected:
  /// In pixels, as large as it is on the screen.
  QSize WantedSize() const;
  /// Called when its size on the screen has come to rest, also the first time.
  virtual void OnSizeAtRest(QSize) {}
  /// Called as the picture of that scene replaces the one before, for what has to move with it; also when it cannot be
  /// drawn.
  virtual void OnPictureChanged(const HelixPlugin3D::Scene&) {}

 Q_SIGNALS:
  void sceneChanged();
  void hasFailedChanged();

 private:
  struct Drawing {
    QSize Size;
    bool IsSmooth = false;
    bool operator==(const Drawing&) const = default;
  };

  void followWindow();
  void watchSize();
  void draw(bool isSmooth);
  Task<> drawAsync(Drawing drawing, std::stop_token life);
  void followPicture();
  void setHasFailed(bool hasFailed);

  static inline int drawnFrames = 0;

  HelixPlugin3D::Scene _scene;
  Drawing _latest;             // Asked for, and perhaps shown. Its size is empty where the scene has changed since.
  HelixPlugin3D::Scene _next;  // The scene whose picture is handed on, and then shown.
  QSize _lastWanted, _lastAtRest;
  bool _hasFailed = false;
  QMetaObject::Connection _frames;
  Timer _rest;
  LatestRun _life;
  std::stop_token _living = _life.Restart();
};

}  // namespace Ivra::HelixPlugin3D
