#pragma once
#include <QtQml/qqmlregistration.h>
#include <QColor>
#include <QImage>
#include <QObject>
#include <array>
#include <memory>
#include <optional>

#include "Ivra.HelixPlugin3D/Cameras/Orbit.h"
#include "Ivra.HelixPlugin3D/Geometry/MeshGeometry3D.h"

// What can be drawn, as values. All that is large is shared and never changes: the scene thread reads it meanwhile.
namespace Ivra::HelixPlugin3D {

/// How a picture goes on beyond its edges.
enum class PictureEdge {
  Repeated,
  Clamped,
  /// It is a whole sphere around the eye, unrolled: its middle lies at +y, its top at +z. Each pixel is looked up by
  /// its direction, whatever mesh it lies on.
  Unrolled,
};

/// A picture that lies on something. Those that are repeated are made by `ToScenePicture`, on the pool.
struct ScenePicture {
  QImage Pixels;  ///< In plain RGBA, or in any format of 32 bits where the picture is opaque.
  bool HasAlpha = false;
  PictureEdge Edge = PictureEdge::Repeated;
};
using SharedPicture = std::shared_ptr<const ScenePicture>;

/// Null for a null image.
SharedPicture ToScenePicture(QImage image);

struct SceneMaterial {
  QVector4D DiffuseColor{0.5f, 0.5f, 0.5f, 1};
  QVector3D SpecularColor;
  float SpecularShininess = 0;
  // Each may be null. The first one's colours are multiplied by the diffuse colour.
  SharedPicture DiffuseMap, NormalMap, DiffuseAlphaMap;
};

enum class SceneShading {
  Lit,
  Plain,  ///< In its own colours, whatever the lights.
  Wire,   ///< Only the edges of its triangles.
};

struct SceneMesh {
  std::shared_ptr<const MeshGeometry3D> Geometry;
  BoundingBox Bounds;
  SceneMaterial Material;
  SceneShading Shading = SceneShading::Lit;
  bool ThrowShadow = true;
};

/// Two lamps. A third is always at the camera, so that no side is black.
struct SceneLights {
  QVector3D Up, Down;   ///< Their places.
  QVector3D Direction;  ///< In which the sun shines, and shadows fall.
  float Range = 400;    ///< How far the lamps reach.
};

/// A square below the model, which fades towards its edges and takes the shadow.
struct SceneFloor {
  QVector3D Center;
  Orientation Model;
  float Length = 1;

  bool operator==(const SceneFloor&) const = default;
};

/// What is seen behind everything: the sky, else the picture, else the colour.
struct SceneBackdrop {
  QColor Color;
  SharedPicture Picture;
  /// To the right, left, top, bottom, front and back of a sky box. The model stands before its front.
  std::array<SharedPicture, 6> Sky;

  bool HasSky() const { return Sky.front() != nullptr; }
};

struct SceneContent {
  std::vector<SceneMesh> Meshes;
  std::optional<SceneFloor> Floor;
  SceneLights Lights;
  SceneBackdrop Backdrop;
  Orientation Model;
  BoundingSphere Bounds;  ///< Of all meshes, with the hidden ones.
};

/// What a view shows. Cheap to copy and to compare.
struct Scene {
  Q_GADGET
  QML_ANONYMOUS

 public:
  /// Null while there is nothing to show.
  std::shared_ptr<const SceneContent> Content;
  PerspectiveCamera Camera;

  bool operator==(const Scene&) const = default;
};

/// One drawing of a scene.
struct SceneFrame {
  HelixPlugin3D::Scene Scene;
  QSize Size;
  /// Smooth edges take twice the time and more: for a camera at rest.
  bool IsSmooth = false;
};

}  // namespace Ivra::HelixPlugin3D
