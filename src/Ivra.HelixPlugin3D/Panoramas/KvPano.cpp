/*
 * Tells a scene's shape from its meshes and finds scenes by name; the pointers it gives lead into
 * the vectors and last only until these change.
 */
#include "Ivra.HelixPlugin3D/Panoramas/KvPano.h"

#include <algorithm>

namespace Ivra::HelixPlugin3D {

using Krpanos::MeshKind;

bool KvScene::IsCube() const {
  // Six meshes count as a cube whatever their kinds; with any other number, the first decides.
  return Meshes.size() == 6 || (!Meshes.empty() && Meshes.front().Model.Kind == MeshKind::Cube);
}

bool KvScene::IsSphere() const { return Meshes.size() == 1 && Meshes.front().Model.Kind == MeshKind::Sphere; }

const KvMesh* KvScene::FrontMesh() const {
  if (!IsCube()) return nullptr;
  if (Meshes.size() != 6) return &Meshes.front();
  const auto front = std::ranges::find(Meshes, MeshKind::Front, [](const KvMesh& mesh) { return mesh.Model.Kind; });
  // Null is possible for a cube too: six meshes, none of them a front.
  return front == Meshes.end() ? nullptr : &*front;
}

const KvScene* KvPano::GetScene(const QString& name) const {
  const auto scene = std::ranges::find_if(
      Scenes, [&](const KvScene& each) { return each.Name.compare(name, Qt::CaseInsensitive) == 0; });
  return scene == Scenes.end() ? nullptr : &*scene;
}

const KvScene* KvPano::GetStartingScene(const QString& name) const {
  const KvScene* const named = name.isEmpty() ? nullptr : GetScene(name);
  // Without scenes `named` is null, so `front` is never called on an empty list.
  return named || Scenes.empty() ? named : &Scenes.front();
}

}  // namespace Ivra::HelixPlugin3D
