#include "Ivra.HelixPlugin3D/Scenes/Internal/SceneDrawer.h"

#include <QSurface>
#include <cmath>

#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::HelixPlugin3D {
namespace {

constexpr float opaque = 0.98f;  // As the shaders have it.
constexpr int floorPixels = 1024;
constexpr size_t longestFloorMemory = 8;
/// Of a picture whose smooth edges are drawn in one go, and for whose likes the larger canvas is kept.
constexpr int mostSmoothPixels = 1'500'000;

HelixLogLevel levelOf(GLenum severity) {
  if (severity == GL_DEBUG_SEVERITY_HIGH) return HelixLogLevel::Error;
  if (severity == GL_DEBUG_SEVERITY_MEDIUM) return HelixLogLevel::Warning;
  return severity == GL_DEBUG_SEVERITY_LOW ? HelixLogLevel::Information : HelixLogLevel::Debug;
}

void APIENTRY tell(GLenum, GLenum kind, GLuint, GLenum severity, GLsizei length, const GLchar* message,
                   const void* logger) {
  const HelixLogLevel level = kind == GL_DEBUG_TYPE_PERFORMANCE ? HelixLogLevel::Debug : levelOf(severity);
  static_cast<const HelixLogger*>(logger)->Log(level, QString::fromUtf8(message, length).trimmed());
}

/// Whether any part of the box may be in the picture.
bool isInView(const BoundingBox& box, const QMatrix4x4& viewProjection) {
  std::array<int, 6> outside{};
  for (int corner = 0; corner < 8; ++corner) {
    const auto along = [&](int axis) { return (corner >> axis & 1 ? box.Maximum : box.Minimum)[axis]; };
    const QVector4D place = viewProjection * QVector4D(along(0), along(1), along(2), 1);
    for (int axis = 0; axis < 3; ++axis) {
      outside[2 * axis] += place[axis] < -place.w();
      outside[2 * axis + 1] += place[axis] > place.w();
    }
  }
  return std::ranges::none_of(outside, [](int corners) { return corners == 8; });
}

bool isSeeThrough(const SceneMaterial& material) {
  return material.DiffuseColor.w() < opaque || material.DiffuseAlphaMap ||
         (material.DiffuseMap && material.DiffuseMap->HasAlpha);
}

/// The mean over a square, in both directions.
void blur(std::vector<float>& values, int side, int radius) {
  std::vector<float> line(side);
  const auto blurLine = [&](float* first, int step) {
    for (int i = 0; i < side; ++i) line[i] = first[i * step];
    float sum = 0;
    for (int i = -radius; i < side; ++i) {
      if (i + radius < side) sum += line[i + radius];
      if (i - radius - 1 >= 0) sum -= line[i - radius - 1];
      if (i >= 0) first[i * step] = sum / static_cast<float>(2 * radius + 1);
    }
  };
  for (int i = 0; i < side; ++i) blurLine(&values[size_t(i) * side], 1);
  for (int i = 0; i < side; ++i) blurLine(&values[i], side);
}

/// A pale ground that fades towards its edges, with the shadow on it. `shadow` goes from 0 to 1.
QImage paintFloor(const std::vector<float>& shadow) {
  constexpr float brightness = 236, strength = 0.8f, darkness = 0.55f;
  QImage picture(floorPixels, floorPixels, QImage::Format_RGBA8888);
  for (int y = 0; y < floorPixels; ++y) {
    uchar* pixel = picture.scanLine(y);
    for (int x = 0; x < floorPixels; ++x, pixel += 4) {
      constexpr float half = floorPixels / 2.f;
      const float away = std::hypot(float(x) + 0.5f - half, float(y) + 0.5f - half) / half;
      const float t = std::clamp((1 - away) / 0.75f, 0.f, 1.f);
      const float ground = strength * t * t * (3 - 2 * t);
      const float lit = std::min(1.f, 1 - darkness * shadow[size_t(y) * floorPixels + x]);
      const float alpha = ground * lit + (1 - lit);  // Never less than its first part, or the grey would overflow.
      const auto grey = static_cast<uchar>(alpha > 0 ? brightness * ground * lit / alpha : 0);
      pixel[0] = pixel[1] = pixel[2] = grey;
      pixel[3] = static_cast<uchar>(255 * alpha);
    }
  }
  return picture;
}

std::shared_ptr<const MeshGeometry3D> makeSquare(const SceneFloor& floor) {
  const QVector3D x = floor.Model.Front * (floor.Length / 2);
  const QVector3D y = QVector3D::crossProduct(floor.Model.Up, floor.Model.Front) * (floor.Length / 2);
  auto square = std::make_shared<MeshGeometry3D>();
  square->Positions = {floor.Center - x - y, floor.Center + x - y, floor.Center + x + y, floor.Center - x + y};
  square->TextureCoordinates = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
  square->TriangleIndices = {0, 1, 2, 0, 2, 3};
  return square;
}

/// Lays whatever stands on the floor along the light onto a picture of the floor, with its height as the depth.
QMatrix4x4 flattenOnto(const SceneFloor& floor, QVector3D light) {
  const QVector3D up = floor.Model.Up;
  const auto along = [&](QVector3D axis) {
    const QVector3D slanted = axis - up * (QVector3D::dotProduct(light, axis) / QVector3D::dotProduct(light, up));
    return QVector4D(slanted, -QVector3D::dotProduct(slanted, floor.Center)) / (floor.Length / 2);
  };
  const QVector4D height = QVector4D(up, -QVector3D::dotProduct(up, floor.Center)) / floor.Length;
  QMatrix4x4 matrix;
  matrix.setRow(0, along(floor.Model.Front));
  matrix.setRow(1, along(QVector3D::crossProduct(up, floor.Model.Front)));
  matrix.setRow(2, height);
  return matrix;
}

/// Most pictures have the size of the one before.
void prepare(std::unique_ptr<Canvas>& canvas, QSize size) {
  if (canvas && canvas->Size() == size) return;
  canvas.reset();
  canvas = std::make_unique<Canvas>(size);
}

}  // namespace

QSurfaceFormat SceneDrawer::Format() {
  QSurfaceFormat format;
  format.setVersion(4, 0);  // Blends two pictures in different ways.
  format.setProfile(QSurfaceFormat::CoreProfile);
  format.setOption(QSurfaceFormat::DeprecatedFunctions);  // Only for lines of two pixels.
  return format;
}

SceneDrawer::SceneDrawer(QSurface& surface, const HelixLogger& logger) : _logger(logger) {
  _context.setFormat(Format());
  if (!_context.create() || !_context.makeCurrent(&surface) || _context.format().version() < qMakePair(4, 0))
    throw NotSupportedException("There is no OpenGL 4.");
  if (_context.hasExtension("GL_KHR_debug")) {
    glEnable(GL_DEBUG_OUTPUT);
    glDebugMessageCallback(&tell, &_logger);
  }
  glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glGenVertexArrays(1, &_noCorners);
  glGenTextures(1, &_nothing);
  glBindTexture(GL_TEXTURE_2D, _nothing);
  constexpr std::array<uchar, 4> pixel{};
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixel.data());
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
}

QImage SceneDrawer::Draw(const SceneFrame& frame, Platform::OpenGLTurn& turn) {
  _turn = &turn;
  _meshes.Sweep();
  _pictures.Sweep();
  GLint longestSide = 0;
  glGetIntegerv(GL_MAX_RENDERBUFFER_SIZE, &longestSide);
  const QSize size = frame.Size.boundedTo({longestSide, longestSide});
  prepare(_canvas, size);

  if (frame.IsSmooth && 2 * size.width() <= longestSide) {
    drawSmoothly(frame.Scene);
  } else {
    draw(frame.Scene, *_canvas);
  }
  turn.AwaitDrawing();

  QImage picture(size, QImage::Format_RGBX8888);
  if (picture.isNull()) throw NotSupportedException("There is no memory for the picture.");
  _canvas->Bind();
  glReadPixels(0, 0, size.width(), size.height(), GL_RGBA, GL_UNSIGNED_BYTE, picture.bits());
  if (size.width() * size.height() > mostSmoothPixels) _largeCanvas.reset();
  return picture;
}

/// Smooth edges come from a picture of twice the size. For an enlarged item that would take a gigabyte, so it is drawn
/// in bands.
void SceneDrawer::drawSmoothly(const Scene& scene) {
  const QSize size = _canvas->Size();
  const int height = std::clamp(mostSmoothPixels / size.width(), 1, size.height());
  prepare(_largeCanvas, 2 * QSize(size.width(), height));
  for (int end = height;; end = std::min(end + height, size.height())) {
    const int top = end - height;  // The last one may overlap with the one before.
    draw(scene, *_largeCanvas, {0, 1.0 * top / size.height(), 1, 1.0 * height / size.height()});
    _turn->AwaitDrawing();  // The next command reads from the canvas, and would wait within the turn.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _largeCanvas->FrameBuffer());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _canvas->FrameBuffer());
    glColorMaski(0, GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glBlitFramebuffer(0, 0, 2 * size.width(), 2 * height, 0, top, size.width(), end, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    if (end == size.height()) return;
  }
}

void SceneDrawer::draw(const Scene& scene, Canvas& canvas, const QRectF& band) {
  const SceneContent& content = *scene.Content;
  const PerspectiveCamera& camera = scene.Camera;
  _scene = &scene;
  _band = band;
  const float extent = std::max({content.Bounds.Radius, content.Floor ? content.Floor->Length : 0, 1e-30f});
  const float distance = (camera.Position - content.Bounds.Center).length();
  _reach = distance + extent;
  const float nearest = std::max(distance - extent, extent / 1000);
  const QVector3D ahead = camera.LookDirection.isNull() ? content.Model.Front : camera.LookDirection;

  const QSizeF whole = wholeSize(canvas);
  _viewProjection.setToIdentity();
  _viewProjection.scale(1, float(1 / band.height()));
  _viewProjection.translate(0, float(1 - 2 * band.center().y()));
  _viewProjection.scale(1, -1);  // Upside down, as pictures begin at their top and OpenGL's at the bottom.
  _viewProjection.perspective(camera.FieldOfView, float(whole.width() / whole.height()), nearest, _reach);
  _viewProjection.lookAt(camera.Position, camera.Position + ahead.normalized() * extent, camera.UpDirection);

  const auto drawAll = [&](std::string_view pass, auto filter) {
    const ShaderProgram* program = nullptr;
    for (const SceneMesh& mesh : content.Meshes) {
      if (!filter(mesh) || !isInView(mesh.Bounds, _viewProjection)) continue;
      if (!program) program = &useForMeshes(pass);
      drawMesh(mesh, *program);
    }
    return program != nullptr;
  };

  canvas.Bind();
  drawBackdrop(scene, canvas);
  drawAll("Default", [](const SceneMesh& mesh) {
    return mesh.Shading == SceneShading::Lit && mesh.Material.DiffuseColor.w() >= opaque;
  });
  drawAll("RenderDiffuse", [](const SceneMesh& mesh) { return mesh.Shading == SceneShading::Plain; });
  const bool isAboveFloor =
      content.Floor && QVector3D::dotProduct(camera.Position - content.Floor->Center, content.Floor->Model.Up) > 0;
  if (isAboveFloor) drawFloor(content);

  glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
  glLineWidth(&canvas == _canvas.get() ? 1.f : 2.f);
  drawAll("Wireframe", [](const SceneMesh& mesh) { return mesh.Shading == SceneShading::Wire; });
  glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);

  const auto needsSums = [](const SceneMesh& mesh) {
    return mesh.Shading == SceneShading::Lit && isSeeThrough(mesh.Material);
  };
  if (std::ranges::none_of(content.Meshes, needsSums)) return;
  canvas.BindSums();
  for (const GLuint target : {0, 1}) glColorMaski(target, GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  constexpr std::array<float, 4> none{}, all{0, 0, 0, 1};
  glClearBufferfv(GL_COLOR, 0, none.data());
  glClearBufferfv(GL_COLOR, 1, all.data());
  const bool isAny = drawAll("MeshOITPass", needsSums);
  if (isAny) _turn->AwaitDrawing();
  canvas.Bind();
  if (isAny) drawScreenQuad(canvas.Sum(), canvas.Through(), {0, 0, 1, 1}, false);
}

QSizeF SceneDrawer::wholeSize(const Canvas& canvas) const {
  return {1.0 * canvas.Size().width(), canvas.Size().height() / _band.height()};
}

void SceneDrawer::drawBackdrop(const Scene& scene, Canvas& canvas) {
  const SceneBackdrop& backdrop = scene.Content->Backdrop;
  const QColor color = backdrop.Color;
  glColorMaski(0, GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  glDepthMask(GL_TRUE);
  glClearColor(color.redF(), color.greenF(), color.blueF(), 1);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  if (backdrop.HasSky()) {
    const ShaderProgram& program = use("Skybox", "Default");
    const Orientation& model = scene.Content->Model;
    QMatrix4x4 turned = _viewProjection;
    turned.translate(scene.Camera.Position);
    program.Set("toWorld", turned.inverted());
    program.Set("skyUp", model.Up);
    program.Set("skyFront", model.Front);
    bind(skyOf(backdrop), 0, GL_TEXTURE_CUBE_MAP);
    program.Set("sky", 0);
    glBindVertexArray(_noCorners);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
  } else if (backdrop.Picture) {
    const QSizeF shown = wholeSize(canvas);
    const QSizeF whole = QSizeF(backdrop.Picture->Pixels.size()).scaled(shown, Qt::KeepAspectRatioByExpanding);
    QRectF part({}, QSizeF(shown.width() / whole.width(), shown.height() / whole.height()));
    part.moveCenter({0.5, 0.5});
    part = {part.x(), part.y() + part.height() * _band.y(), part.width(), part.height() * _band.height()};
    drawScreenQuad(_pictures.Get(backdrop.Picture).Texture(), _nothing, part, true);
  }
}

/// Lays a part of colours that were summed up by their weight, or of a plain picture, over the whole canvas.
void SceneDrawer::drawScreenQuad(GLuint sum, GLuint through, const QRectF& part, bool isBehind) {
  const ShaderProgram& program = use("ScreenQuad", "Default");
  bind(sum, 0);
  bind(through, 1);
  program.Set("sum", 0);
  program.Set("through", 1);
  program.Set("part", QVector4D(float(part.x()), float(part.y()), float(part.width()), float(part.height())));
  program.Set("depth", isBehind ? 1.f : -1.f);
  glBindVertexArray(_noCorners);
  glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

void SceneDrawer::drawMesh(const SceneMesh& mesh, const ShaderProgram& program) {
  const SceneMaterial& material = mesh.Material;
  program.Set("diffuseColor", material.DiffuseColor);
  program.Set("specularColor", material.SpecularColor);
  program.Set("shininess", material.SpecularShininess);
  const auto setMap = [&](const char* name, const char* has, const SharedPicture& picture, int unit) {
    program.Set(has, picture ? 1 : 0);
    program.Set(name, unit);
    bind(picture ? _pictures.Get(picture).Texture() : _nothing, unit);
  };
  setMap("diffuseMap", "hasDiffuseMap", material.DiffuseMap, 0);
  program.Set("isUnrolled", material.DiffuseMap && material.DiffuseMap->Edge == PictureEdge::Unrolled ? 1 : 0);
  setMap("normalMap", "hasNormalMap", material.NormalMap, 1);
  setMap("alphaMap", "hasAlphaMap", material.DiffuseAlphaMap, 2);
  program.Set("alphaFromRed", material.DiffuseAlphaMap && !material.DiffuseAlphaMap->HasAlpha ? 1 : 0);
  _meshes.Get(mesh.Geometry).Draw();
}

// The floor

void SceneDrawer::drawFloor(const SceneContent& content) {
  const Floor& floor = floorOf(content);
  SceneMesh mesh{.Geometry = floor.Square};
  mesh.Material.DiffuseColor = {1, 1, 1, 1};
  mesh.Material.DiffuseMap = floor.Picture;
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(2, 8);  // A ground plate or a flat plan lies in the same plane, and above it.
  drawMesh(mesh, useForMeshes("RenderDiffuse"));
  glDisable(GL_POLYGON_OFFSET_FILL);
}

const SceneDrawer::Floor& SceneDrawer::floorOf(const SceneContent& content) {
  std::vector<const SceneMesh*> casters;
  for (const SceneMesh& mesh : content.Meshes)
    if (mesh.ThrowShadow) casters.push_back(&mesh);
  const auto fits = [&](const Floor& floor) {
    return floor.Place == *content.Floor &&
           std::ranges::equal(floor.Casters, casters,
                              [](const auto& known, const SceneMesh* mesh) { return known.lock() == mesh->Geometry; });
  };
  if (const auto known = std::ranges::find_if(_floors, fits); known != _floors.end()) return *known;

  Floor floor{.Place = *content.Floor, .Square = makeSquare(*content.Floor), .Picture = shadowOn(content, casters)};
  for (const SceneMesh* mesh : casters) floor.Casters.emplace_back(mesh->Geometry);
  _floors.push_front(std::move(floor));
  if (_floors.size() > longestFloorMemory) _floors.pop_back();
  return _floors.front();
}

SharedPicture SceneDrawer::shadowOn(const SceneContent& content, const std::vector<const SceneMesh*>& casters) {
  GLint canvas = 0;
  std::array<GLint, 4> viewport{};
  glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &canvas);
  glGetIntegerv(GL_VIEWPORT, viewport.data());

  std::vector<float> shadow(size_t(floorPixels) * floorPixels);
  {
    const Canvas ground({floorPixels, floorPixels});
    ground.Bind();
    const ShaderProgram& program = use("RenderMesh", "RenderShadow");
    glClear(GL_DEPTH_BUFFER_BIT);
    program.Set("viewProjection", flattenOnto(*content.Floor, content.Lights.Direction));
    for (const SceneMesh* mesh : casters) _meshes.Get(mesh->Geometry).Draw();
    glReadPixels(0, 0, floorPixels, floorPixels, GL_DEPTH_COMPONENT, GL_FLOAT, shadow.data());
  }
  glBindFramebuffer(GL_FRAMEBUFFER, canvas);
  glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);

  for (float& depth : shadow) depth = depth < 1 ? 1.f : 0.f;
  for (int round = 0; round < 2; ++round) blur(shadow, floorPixels, 6);
  return ToScenePicture(paintFloor(shadow));
}

GLuint SceneDrawer::skyOf(const SceneBackdrop& backdrop) {
  std::erase_if(_skies, [](const Sky& sky) {
    if (sky.Front.expired()) glDeleteTextures(1, &sky.Texture);
    return sky.Front.expired();
  });
  const SharedPicture& front = backdrop.Sky.front();
  const auto known = std::ranges::find_if(_skies, [&](const Sky& sky) { return sky.Front.lock() == front; });
  if (known != _skies.end()) return known->Texture;

  Sky sky{.Front = front};
  glGenTextures(1, &sky.Texture);
  bind(sky.Texture, 0, GL_TEXTURE_CUBE_MAP);
  for (size_t face = 0; face < backdrop.Sky.size(); ++face) {
    const QImage& pixels = backdrop.Sky[face]->Pixels;
    glTexImage2D(GL_TEXTURE_CUBE_MAP_POSITIVE_X + static_cast<GLenum>(face), 0, GL_RGBA8, pixels.width(),
                 pixels.height(), 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.constBits());
  }
  glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  _skies.push_back(sky);
  return sky.Texture;
}

// Programs and textures

const ShaderProgram& SceneDrawer::use(std::string_view technique, std::string_view pass) {
  const ShaderPass& description = FindPass(technique, pass);
  const ShaderProgram& program = _programs.try_emplace(&description, description, _logger).first->second;
  program.Use();
  return program;
}

const ShaderProgram& SceneDrawer::useForMeshes(std::string_view pass) {
  const ShaderProgram& program = use("RenderMesh", pass);
  const SceneLights& lights = _scene->Content->Lights;
  program.Set("viewProjection", _viewProjection);
  program.Set("eye", _scene->Camera.Position);
  program.Set("reach", _reach);
  program.Set("lightUp", lights.Up);
  program.Set("lightDown", lights.Down);
  program.Set("lightDirection", lights.Direction.normalized());
  program.Set("lightRange", lights.Range);
  return program;
}

void SceneDrawer::bind(GLuint texture, int unit, GLenum kind) {
  glActiveTexture(GL_TEXTURE0 + unit);
  glBindTexture(kind, texture);
}

}  // namespace Ivra::HelixPlugin3D
