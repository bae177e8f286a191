#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DModelsPool.h"

#include <cmath>

namespace Ivra::HelixPlugin3D {
namespace {

/// A square that faces the eye. `out` and `up` are unit vectors.
std::shared_ptr<const MeshGeometry3D> makeFace(QVector3D out, QVector3D up) {
  constexpr float distance = 5.98f, half = 6;  // Neighbours overlap a little, so that no seam shows.
  const QVector3D center = distance * out, top = half * up, right = half * QVector3D::crossProduct(out, up);
  auto face = std::make_shared<MeshGeometry3D>();
  face->Positions = {center - top - right, center - top + right, center + top + right, center + top - right};
  face->TextureCoordinates = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};
  face->TriangleIndices = {0, 1, 2, 2, 3, 0};
  face->Normals.assign(4, -out);
  return face;
}

/// A coarse one will do: what is seen on it depends on the direction alone.
std::shared_ptr<const MeshGeometry3D> makeSphere() {
  constexpr int around = 12, rings = 6;
  constexpr float radius = 6;
  auto sphere = std::make_shared<MeshGeometry3D>();
  for (int ring = 0; ring <= rings; ++ring)
    for (int step = 0; step <= around; ++step) {
      const double height = M_PI * ring / rings, angle = 2 * M_PI * step / around;
      const QVector3D out(float(std::sin(height) * std::sin(angle)), float(std::sin(height) * std::cos(angle)),
                          float(std::cos(height)));
      sphere->Positions.push_back(radius * out);
      sphere->Normals.push_back(-out);
    }
  for (quint32 ring = 0; ring < rings; ++ring)
    for (quint32 step = 0; step < around; ++step) {
      const quint32 a = ring * (around + 1) + step, b = a + around + 1;
      for (const quint32 corner : {a, b, a + 1, a + 1, b, b + 1}) sphere->TriangleIndices.push_back(corner);
    }
  return sphere;
}

}  // namespace

Obj3DModelsPool& Obj3DModelsPool::Instance() {
  static Obj3DModelsPool pool;
  return pool;
}

QString Obj3DModelsPool::KeyOf(const Item& item) {
  const Core::ItemRelativeOrigin origin = item.RelativeOrigin();
  return QStringList{origin.Name(), origin.Path(), item.Id()}.join('|');
}

void Obj3DModelsPool::Clear() {
  for (const auto& model : std::exchange(Models, {})) model->Clear();
}

const std::shared_ptr<const MeshGeometry3D>& Obj3DModelsPool::CubeFaceGeometry(FaceType face) {
  if (_faces.empty())
    _faces = {{FaceType::Front, makeFace({0, 1, 0}, {0, 0, 1})}, {FaceType::Left, makeFace({-1, 0, 0}, {0, 0, 1})},
              {FaceType::Right, makeFace({1, 0, 0}, {0, 0, 1})}, {FaceType::Back, makeFace({0, -1, 0}, {0, 0, 1})},
              {FaceType::Up, makeFace({0, 0, 1}, {0, -1, 0})},   {FaceType::Down, makeFace({0, 0, -1}, {0, 1, 0})}};
  return _faces.at(face);
}

const std::shared_ptr<const MeshGeometry3D>& Obj3DModelsPool::SphereGeometry() {
  if (!_sphere) _sphere = makeSphere();
  return _sphere;
}

}  // namespace Ivra::HelixPlugin3D
