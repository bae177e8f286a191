#pragma once
#include <QSurfaceFormat>
#include <deque>

#include "Ivra.HelixPlugin3D/Scenes/Internal/Canvas.h"
#include "Ivra.HelixPlugin3D/Scenes/Internal/GraphicsStore.h"
#include "Ivra.HelixPlugin3D/Scenes/Internal/ShaderProgram.h"
#include "Ivra.Platform/OpenGLTurn.h"

namespace Ivra::HelixPlugin3D {

/// Draws scenes off the screen, with an OpenGL context that belongs to the calling thread.
class SceneDrawer {
 public:
  static QSurfaceFormat Format();

  /// Fails without OpenGL.
  SceneDrawer(QSurface& surface, const HelixLogger& logger);

  /// Others have their turns while the driver draws.
  QImage Draw(const SceneFrame& frame, Platform::OpenGLTurn& turn);

 private:
  /// The picture of a scene's floor with the shadow on it. Drawn anew only when what casts the shadow changes.
  struct Floor {
    SceneFloor Place;
    std::vector<std::weak_ptr<const MeshGeometry3D>> Casters;
    std::shared_ptr<const MeshGeometry3D> Square;
    SharedPicture Picture;
  };
  struct Sky {
    std::weak_ptr<const ScenePicture> Front;
    GLuint Texture = 0;
  };

  void drawSmoothly(const Scene& scene);
  /// `band` is the part of the picture that the canvas gets. It has the picture's whole width.
  void draw(const Scene& scene, Canvas& canvas, const QRectF& band = {0, 0, 1, 1});
  QSizeF wholeSize(const Canvas& canvas) const;
  void drawBackdrop(const Scene& scene, Canvas& canvas);
  void drawMesh(const SceneMesh& mesh, const ShaderProgram& program);
  void drawScreenQuad(GLuint sum, GLuint through, const QRectF& part, bool isBehind);
  void drawFloor(const SceneContent& content);
  const Floor& floorOf(const SceneContent& content);
  SharedPicture shadowOn(const SceneContent& content, const std::vector<const SceneMesh*>& casters);
  GLuint skyOf(const SceneBackdrop& backdrop);

  const ShaderProgram& use(std::string_view technique, std::string_view pass);
  const ShaderProgram& useForMeshes(std::string_view pass);
  void bind(GLuint texture, int unit, GLenum kind = GL_TEXTURE_2D);

  HelixLogger _logger;
  QOpenGLContext _context;
  std::map<const ShaderPass*, ShaderProgram> _programs;
  GraphicsStore<MeshGeometry3D, StoredMesh> _meshes;
  GraphicsStore<ScenePicture, StoredPicture> _pictures;
  std::deque<Floor> _floors;  // The latest first.
  std::vector<Sky> _skies;
  std::unique_ptr<Canvas> _canvas, _largeCanvas;
  GLuint _nothing = 0;  // A picture of one black pixel that is wholly see-through.
  GLuint _noCorners = 0;

  // Of the scene that is being drawn.
  const Scene* _scene = nullptr;
  Platform::OpenGLTurn* _turn = nullptr;
  QRectF _band;
  QMatrix4x4 _viewProjection;
  float _reach = 0;  // How far away the last of it is.
};

}  // namespace Ivra::HelixPlugin3D
