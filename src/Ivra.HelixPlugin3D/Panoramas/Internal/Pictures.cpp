/*
 * Finds the pictures among a panorama's direct children. Both searches start from the same list of
 * picture files, kept in the order of the panorama's content. The sphere takes the first of them,
 * while the cube tries each face by strict name endings and then, if need be, by looser patterns.
 * The cube is all or nothing, so a caller never gets only some of its faces.
 */
#include "Ivra.HelixPlugin3D/Panoramas/Internal/Pictures.h"

#include <QRegularExpression>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"

namespace Ivra::HelixPlugin3D {
namespace {

using Krpanos::MeshKind;

struct FaceName {
  MeshKind Kind;
  QString Letter, Word;

  /// "hall_b" and "hall_back" are the back, though other faces' patterns match them too.
  bool IsNamed(const QString& name) const { return name.endsWith('_' + Letter) || name.endsWith('_' + Word); }
  // Too loose to be used alone: "hall_b" holds "l_" and so passes for the left face as well.
  bool Matches(const QString& name) const {
    return name.contains('_' + Letter) || name.contains(Letter + '_') || name.endsWith(Letter) || name.contains(Word);
  }
};

// The cube's meshes come out in this order.
const std::array<FaceName, 6>& faces() {
  static const std::array<FaceName, 6> all{{{MeshKind::Up, "u", "up"},
                                            {MeshKind::Down, "d", "down"},
                                            {MeshKind::Left, "l", "left"},
                                            {MeshKind::Right, "r", "right"},
                                            {MeshKind::Front, "f", "front"},
                                            {MeshKind::Back, "b", "back"}}};
  return all;
}

bool isNamedFace(const QString& name) {
  return std::ranges::any_of(faces(), [&](const FaceName& face) { return face.IsNamed(name); });
}

bool isPicture(const IIvraFile& file) {
  return QStringList{".jpg", ".jpeg", ".png", ".webp"}.contains(file.FileType());
}

std::vector<std::shared_ptr<IIvraFile>> picturesIn(const Item& panorama) {
  std::vector<std::shared_ptr<IIvraFile>> pictures;
  for (const auto& child : panorama.Content()) {
    // A child may lack a resource, and a resource may lack a file; both are passed over.
    const auto file = child->Resource() ? child->Resource()->File() : nullptr;
    if (file && isPicture(*file)) pictures.push_back(file);
  }
  return pictures;
}

}  // namespace

std::shared_ptr<IIvraFile> FindSpherePicture(const Item& panorama) {
  const auto pictures = picturesIn(panorama);
  return pictures.empty() ? nullptr : pictures.front();
}

std::optional<std::vector<KvMesh>> FindCubePictures(const Item& panorama) {
  const auto pictures = picturesIn(panorama);
  if (pictures.size() < faces().size()) return std::nullopt;
  std::vector<KvMesh> meshes;
  for (const FaceName& face : faces()) {
    const auto find = [&](auto suits) {
      return std::ranges::find_if(pictures, [&](const auto& file) { return suits(StemOf(file->Name())); });
    };
    auto found = find([&](const QString& name) { return face.IsNamed(name); });
    // The second search leaves out pictures that strictly name some face. Otherwise "hall_back"
    // could be taken for the left one through its "l_".
    if (found == pictures.end())
      found = find([&](const QString& name) { return !isNamedFace(name) && face.Matches(name); });
    if (found == pictures.end()) return std::nullopt;
    // As its file is already set, KrpanoReader::ResolveAsync leaves such a mesh alone.
    meshes.push_back({.Model = {.Kind = face.Kind, .Url = (*found)->Path().ToString()}, .ResourceFile = *found});
  }
  return meshes;
}

}  // namespace Ivra::HelixPlugin3D
